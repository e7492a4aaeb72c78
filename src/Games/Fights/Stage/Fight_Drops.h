// A thing that an enemy leaves: it hops out of him, rests and fades.

#pragma once

#include "Games/Models/GameObjectModel.h"
#include "display/container.h"
#include "shell/MainManagerOne.h"
#include "ui/Effect/MyEffect_DropItem.h"

class SwfImage;

class Fight_Drops final : public Sprite {
public:
    // `sx`: where the thing starts. `sy`: how high it hops. `line`: how many names of other things stand below its own.
    void construct(const Ref<GameObjectModel>& item, int sx, int sy, int line = 0);
    void destroyF() { dispose(); }
    void dispose() override;

    Ref<GameObjectModel> Data;
    Ref<DisplayObject> ico;

private:
    bool showThing(int line);
    void enterF();

    Ref<MyEffect_DropItem> m_hops;
    Ref<MainManagerOne> m_frames;
    int m_count = 0;
};

template <>
Class& classOf<Fight_Drops>();
