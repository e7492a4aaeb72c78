// A card that brings something each day, for real money.

#pragma once

#include "Games/Activity/Activity_Panel.h"

class Activity_MonthCard final : public Activity_Panel {
public:
    void construct(const Ref<SwfSprite>& sprite, const Value& activity);

private:
    void onButton(const Text& name) override;
    void showProgress() override;
};

template <>
Class& classOf<Activity_MonthCard>();
