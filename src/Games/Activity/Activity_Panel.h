// What the panels of the activities have in common: a title, a description, and the server hears when they are open.

#pragma once

#include "ui/GamePanel.h"

class Activity_Panel : public GamePanel {
protected:
    void begin(const Ref<SwfSprite>& sprite, const Value& activity, const Text& screen);
    virtual void showProgress() = 0; // Called again when the server changes it: after a purchase, and at midnight.
    // A part of the player's progress: "签到", "月卡", "礼包" or "连续充值".
    static Value progress(const char* kind);

    Value m_activity; // Its record in the table.
};

template <>
Class& classOf<Activity_Panel>();
