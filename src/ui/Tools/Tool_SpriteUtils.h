// Helpers for sprites of the GPU display and of atlas libraries.

#pragma once

#include "display/container.h"

class Tool_SpriteUtils final : public Object {
public:
    // Of a clip: of all its frames together, in whole units. It shows the same frame again afterwards.
    static Rectangle getBounds(const Ref<DisplayObject>&, const Ref<DisplayObject>& space);
    static Ref<Sprite> cloneSprite(const Ref<Container>&); // With its pictures, without its texts.
    // The new parent takes the child's place, and holds it.
    static void onAddchild_ChangeParent(const Ref<Container>& parent, const Ref<DisplayObject>& child);
    static void addRecMask(const Ref<DisplayObject>&, const Value& rectangle); // Null: none.
};

template <>
Class& classOf<Tool_SpriteUtils>();
