// Turns another element of a clip in space.

#pragma once

#include "display/sprite3d.h"
#include "engine/movie/IDisplay.h"

class QSprite3D final : public Sprite3D, public IDisplay {
public:
    void addIDisplay(const Ref<DisplayObject>& element); // Replaces the one that it has.
    int img_depth() const override;
    void img_depth(int) override { }
    Text displayLibName() const override;
    void displayLibName(const Text&) override { }
    void play(); // Plays the clip, if it holds one.
    void stop();
};

template <>
Class& classOf<QSprite3D>();
