// Turns another element of a clip in space.

#pragma once

#include "display/sprite3d.h"
#include "engine/movie/IDisplay.h"

class QSprite3D final : public Sprite3D, public IDisplay {
public:
    void addIDisplay(const Ref<DisplayObject>& element); // In place of the one that it has.
    int img_depth() const override;
    void img_depth(int) override { }
    Text displayLibName() const override;
    void displayLibName(const Text&) override { }
    void play(); // If it holds a clip.
    void stop();
};

template <>
Class& classOf<QSprite3D>();
