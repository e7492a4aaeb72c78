// The share of the dungeon that is explored.

#pragma once

#include "ui/GamePanel.h"

class ProgressBar;

class Fuben_UI_progress final : public GamePanel {
public:
    Fuben_UI_progress();
    ~Fuben_UI_progress() override;
    void construct(const Ref<SwfSprite>& place, int mission);

private:
    void onRefreshF();

    int m_mission = 0;
    Ref<ProgressBar> m_bar;
};

template <>
Class& classOf<Fuben_UI_progress>();
