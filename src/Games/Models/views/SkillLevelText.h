// What a skill does at one of its levels: as high as its text needs.

#pragma once

#include "ui/GamePanel.h"

class SkillLevelText final : public GamePanel {
public:
    void construct(const Ref<SwfSprite>& line, int level, const Text& text);
    void changeTXColor(unsigned color);

    double H = 0; // Of the text.
};

template <>
Class& classOf<SkillLevelText>();
