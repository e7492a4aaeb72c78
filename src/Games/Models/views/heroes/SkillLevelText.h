// What a skill does at one of its levels: as high as its text needs.

#pragma once

#include "ui/GamePanel.h"

class RoleModel;
class SkillModel;

class SkillLevelText final : public GamePanel {
public:
    void construct(const Ref<SwfSprite>& line, int level, const Text& text);
    void changeTXColor(unsigned color);

    double H = 0; // The text's height.
};

// A line for each level of a skill, one below the other from `place` on. The level that the skill has stands out.
std::vector<Ref<SkillLevelText>> levelTexts(
    const SkillModel&, const Ref<RoleModel>& hero, const char* library, const Text& symbol, const Point& place);

template <>
Class& classOf<SkillLevelText>();
