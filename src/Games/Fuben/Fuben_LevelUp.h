// What the party learnt in a fight, shown after it: first the experience, then who rose a level.

#pragma once

#include "object/class.h"

class MyEventManagerOne;
class ViewClass_Fuben;

class Fuben_LevelUp final : public Object {
public:
    Fuben_LevelUp();
    ~Fuben_LevelUp() override;
    void construct(ViewClass_Fuben* screen);
    void destroyF();

    void onCheckLevelUp(); // The next step.
    void onFree(); // The screen is no longer busy.

    int needCheckLevelUp = -1; // The last step; -1: there is nothing to show.

private:
    void showLevels() const;
    void end();

    ViewClass_Fuben* m_screen = nullptr; // Owns this.
    Ref<MyEventManagerOne> m_events;
};

template <>
Class& classOf<Fuben_LevelUp>();
