// Asks whether a skill shall rise, and tells what that costs. A tap beside its button is a no.

#pragma once

#include "Games/Models/RoleModel.h"
#include "Games/Models/SkillModel.h"
#include "ui/PriceWindow.h"

class SkillLvupWin final : public PriceWindow {
public:
    void construct(const Ref<RoleModel>& hero, const Ref<SkillModel>& skill, const Function& fun);

private:
    Value price() const override;
    void onPrice(const Value& price) override;
    void confirm() override;

    Ref<RoleModel> m_hero;
    Ref<SkillModel> m_skill;
};

template <>
Class& classOf<SkillLvupWin>();
