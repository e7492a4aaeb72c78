// The task that the player is about.

#pragma once

#include "ui/GamePanel.h"

class Fuben_UI_TaskInfo final : public GamePanel {
public:
    void construct(const Ref<SwfSprite>& place);
    void onRefreshF();
};

template <>
Class& classOf<Fuben_UI_TaskInfo>();
