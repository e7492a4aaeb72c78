// The shadows that lights throw of a sprite: one for each light that reaches him, longer and fainter the farther it is.
// Some flicker.
//
// A light is a record of the world (see WorldLights.h). What is drawn for a sprite is in its `sd`, by the sprite: { si:
// the picture }. The clip's record `o` says how: `visible`, `ps` (not for sprites), `ums` (the nearest of these draws
// out the sprite's own shadow), `strength`, `lp` (upwards), `minHS` and `maxHS` (lengths in heights of the sprite),
// `ssrmin` and `ssrmax` (how much longer it gets when it flickers), `ssmins` and `ssmaxs` (in how many steps).

#pragma once

#include "display/animation_clock.h"
#include "engine/movie/QImage.h"

#include <map>

class QGameSprite;

class ShadowLogic final : public Object, public Animated {
public:
    void construct(const Ref<QGameSprite>& sprite);
    void dispose();

    void flushShadowPosition(); // The sprite or a light is elsewhere.
    void visible(bool);
    void advanceTime(double seconds) override;

private:
    struct Flicker {
        Value light;
        Ref<QImage> image;
        double height; // Without flickering.
        double added = 0;
        double least, most; // How much is added at a swing's end,
        double fewest, longest; // and the number of steps until then.
        double goal = 0;
        double step = 0;
        bool isEnding = false;
    };

    void resetOwn();
    Ref<QImage> pictureFor(const Value& light);
    void draw(const Value& light, const Ref<QImage>& image, double distance);
    void flicker(const Value& light, const Ref<QImage>& image, double height);
    static void swing(Flicker&);

    QGameSprite* m_sprite = nullptr;
    bool m_isVisible = true;
    std::vector<Flicker> m_flickers;
    double m_lastStep = 0;
};

template <>
Class& classOf<ShadowLogic>();
