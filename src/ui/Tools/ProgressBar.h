// Makes a bar of a picture that a screen holds: "进度条" in a sprite, or the object itself. It starts empty.
//
//     hp = make<ProgressBar>();
//     hp->initScaling(view->getChildByName("_血条"));
//     hp->ratio(0.4);

#pragma once

#include "display/container.h"

#include <functional>

class ProgressBar final : public Sprite {
public:
    void initScaling(const Ref<DisplayObject>& target); // Grows to the right,
    void initScalingY(const Ref<DisplayObject>& target); // or downwards.
    void initQuadSection(const Value& target); // Like the hand of a clock. A texture becomes a picture in this sprite.
    void initMaskImage(const Ref<DisplayObject>& target); // Is uncovered from its left edge.
    void initMaskSprite(const Ref<Container>& target); // Slides in from the left, in its own outline.
    void destroyF() { dispose(); } // With the picture.
    void dispose() override;

    double ratio() const { return m_ratio; } // 0 to 1
    void ratio(double);
    using Sprite::visible;
    void visible(bool) override; // The picture, too.

    Ref<DisplayObject> progressBar; // What changes.
    bool isDestroy = false;

private:
    void start(const Ref<DisplayObject>& bar, std::function<void(double)> show);
    Ref<DisplayObject> wrapUnderCopy(const Ref<DisplayObject>& picture);

    Ref<Sprite> beMasked;
    std::function<void(double)> m_show;
    double m_ratio = 0;
};

template <>
Class& classOf<ProgressBar>();
