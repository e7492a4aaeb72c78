// Helpers for objects of the classic list.

#pragma once

#include "display/container.h"

class BTN_Original;

class Tool_SpriteOrg final : public Object {
public:
    // Stretches backgrounds (names with "底", and "宽", "高" or both) over the device. `design` keeps the children's
    // first places between the calls.
    static void on适配满屏(const Ref<Container>& sprite, const Ref<Map>& design);
    static void on居中对齐(const Ref<DisplayObject>& object, const Ref<Container>& parent = nullptr);
    static void on替换父类(
        const Ref<Container>& parent, const Ref<DisplayObject>& child); // The parent takes the child's place.
    static Ref<BTN_Original> getBtn(const Ref<Container>& sprite, const Text& name); // Null without such a child.
};

template <>
Class& classOf<Tool_SpriteOrg>();
