// A reward for topping up on several days in a row. The server hands it out on the last one.

#pragma once

#include "Games/Activity/Activity_Panel.h"

class Activity_investMoney final : public Activity_Panel {
public:
    void construct(const Ref<SwfSprite>& sprite, const Value& activity);

private:
    void showProgress() override;
};

template <>
Class& classOf<Activity_investMoney>();
