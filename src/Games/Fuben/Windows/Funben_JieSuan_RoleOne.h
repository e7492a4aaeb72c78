// What a run brought a hero: his card on the sheet at its end.

#pragma once

#include "Games/Fuben/ExperienceRun.h"
#include "ui/GamePanel.h"

class ProgressBar;

class Funben_JieSuan_RoleOne final : public GamePanel {
public:
    Funben_JieSuan_RoleOne();
    ~Funben_JieSuan_RoleOne() override;
    void construct(const Ref<SwfSprite>& card, const Value& result, const Value& experience);

private:
    void onFrame();
    void showLevelUp();

    ExperienceRun m_run;
    Ref<ProgressBar> m_bar;
    Ref<SwfSprite> m_rise;
};

template <>
Class& classOf<Funben_JieSuan_RoleOne>();
