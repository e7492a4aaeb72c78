// What the party learnt in a fight, shown after it: first the experience, then who rose a level. A window over the map
// hides the second, which therefore waits for its end.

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

    enum Step { Nothing = -1, Due, Experience, Levels };
    int needCheckLevelUp = Nothing;

    void onCheckLevelUp(); // Begins, or ends. With nothing to show, only the tutorial may have something to say.
    void enterF(); // Once a frame: goes on as soon as the screen is free.

private:
    void onExperienceShown() { needCheckLevelUp = Levels; }
    void showLevels() const;

    ViewClass_Fuben* m_screen = nullptr; // Owns this.
    Ref<MyEventManagerOne> m_events;
};

template <>
Class& classOf<Fuben_LevelUp>();
