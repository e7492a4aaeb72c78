// A gift for each day on which the player comes.

#pragma once

#include "Games/Activity/Activity_Panel.h"

#include <vector>

class Activity_LoginGift final : public Activity_Panel {
public:
    void construct(const Ref<SwfSprite>& sprite, const Value& activity);

private:
    void onButton(const Text& name) override;
    void showProgress() override;

    std::vector<Ref<SwfSprite>> m_days;
    Ref<DisplayObject> m_today; // The light on the gift that can be claimed.
};

template <>
Class& classOf<Activity_LoginGift>();
