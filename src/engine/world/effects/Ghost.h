// An after-image of a sprite that drifts after it and fades.

#pragma once

#include "display/animation_clock.h"
#include "display/quad.h"

class WorldSprite;

class Ghost final : public Image, public Animated {
public:
    void construct(const Ref<Texture>& texture, const Ref<WorldSprite>& sprite = nullptr); // Without one it stays.
    void dispose() override;
    void advanceTime(double seconds) override;

private:
    Ref<WorldSprite> m_sprite;
};

template <>
Class& classOf<Ghost>();
