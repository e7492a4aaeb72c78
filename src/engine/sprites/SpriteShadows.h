// What a sprite leaves on the floor, and behind him: a shadow, which lights draw out, and after-images.

#pragma once

#include "engine/movie/QImage.h"
#include "engine/sprites/FrameSnapshots.h"

class QGameSprite;
class ShadowLogic;

class SpriteShadows {
public:
    int shadowType() const { return m_type; } // 0: a round one, 1: his silhouette, -1: none.
    void shadowType(int);
    Value getShadowObj(); // { w }: the round one's width.
    double shadowWScale = 1; // A factor on it.
    Ref<QImage> shadowImg; // Null while he has none.
    double shadowImgY = 1; // Its vertical scale.
    const FrameSnapshots::Snapshot* snapshot(); // Of the present frame; null when that is empty.

    void fadeShadow();
    void ghostStart(); // An after-image every 100 ms.
    void ghostStop();

    void takeShadowWidth(const Value& area); // A frame says how wide his shadow is.
    void showFrameInShadow();

protected:
    explicit SpriteShadows(QGameSprite&);
    ~SpriteShadows();
    void makeShadow(); // Or puts the one that he has in its place.
    void moveShadow(); // To his feet.
    void showShadow(bool isVisible);
    void forgetShadows();

private:
    void shapeSilhouette();
    void leaveGhost();

    QGameSprite& m_sprite;
    int m_type = 0;
    Ref<Map> m_size; // Null until somebody knows it.
    Ref<FrameSnapshots> m_frames;
    Ref<ShadowLogic> m_lights; // Null until a light may reach him.
    int m_ghostTimer = 0;
};
