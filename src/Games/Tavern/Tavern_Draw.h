// One of the tavern's two pools: how many tickets there are for it, and when the next recruit is free.

#pragma once

#include "ui/GamePanel.h"

class Tavern_Draw final : public GamePanel {
public:
    void construct(const Ref<SwfSprite>& panel, const Function& fun, const Text& pool); // `fun` gets 1 or 10.
    void updateMT(); // Shows the pool anew, as it does by itself every second.
    bool isFree() const { return countSec == 0; }
    int tickets() const;

    Text type; // "基础" or "高级"
    int countSec = -1; // The seconds until a recruit is free; -1 when none will be.

private:
    void onButton(const Text& name) override { Fun(name == "btn_招募十次" ? 10 : 1); }
    void show(const char* child, bool isShown) const;
};

template <>
Class& classOf<Tavern_Draw>();
