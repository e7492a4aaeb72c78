// The ancient god who goes along into dungeons. What he can do costs rage, which fights raise.

#pragma once

#include "display/container.h"

class InfoWindow_Skill;
class MyGesture_LongTouch;
class MyMouseEventGpu;
class MyViewNumsController;
class ProgressBar;
class SkillModel;

class AssistanceModel final : public Object {
public:
    AssistanceModel();
    ~AssistanceModel() override;

    void setData(const Value& info); // {"baseid", "等级", "星级", "技能id", "技能等级"}. The rage stays.

    int baseID = 0;
    int lv = 0;
    int rank = 0;
    int sid = 0; // The skill's id; 0 or less for none.
    int slv = 0;

    int nowPower() const { return m_nowPower; } // His rage, between 0 and maxPower.
    void nowPower(int);
    int maxPower() const { return m_maxPower; }
    void maxPower(int);

    // Shows him in the box of a screen, from then on his own: "num_古神等级", "num_怒气", "_进度条", and "技能图标"
    // with "num_技能等级" and "num_技能消耗". A tap on the skill calls `onSkill` when there is rage enough.
    void setSprite(const Ref<Container>& box, const Function& onSkill = nullptr);
    void onShowF(); // Shows him anew after a change.
    void destroyF(); // The box goes. He himself stays, for the next one.

    Ref<SkillModel> skill; // His skill while he is shown, else null.

private:
    void showSkill(const Ref<DisplayObject>& holder);
    int cost() const;
    void onTap();
    void onHeld();

    int m_nowPower = 0;
    int m_maxPower = 100;
    Ref<Container> m_box; // Null while he is not shown.
    Ref<MyViewNumsController> m_numbers;
    Ref<ProgressBar> m_bar;
    Ref<MyMouseEventGpu> m_touch;
    Ref<MyGesture_LongTouch> m_hold;
    Ref<InfoWindow_Skill> m_details; // What his skill does, while the player reads it.
    Function m_onSkill;
};

template <>
Class& classOf<AssistanceModel>();
