// A number that pops out of a fighter: damage, a critical hit, a dodge or a heal.

#pragma once

#include "Games/Models/views/Leap.h"
#include "ui/MyView/MyMC.h"

class Fight_Role;
class MyViewNumsController;

class FIght_HurtHp final : public Sprite {
public:
    FIght_HurtHp();
    ~FIght_HurtHp() override;
    // A number, {"闪避": true}, {"回复HP"}, {"回复MP"} or {"暴击"}
    void construct(const Value& value, Fight_Role* role = nullptr);
    void destroyF() { dispose(); }
    void dispose() override;
    void keepOff(const FIght_HurtHp& other); // Lifts this number above the other one of the same blow.
    void enterF();

    bool end = false;

private:
    void startFrom(const Fight_Role& role);
    void say(const Value& value);

    Ref<MyMC> m_clip;
    Ref<MyViewNumsController> m_number;
    Leap m_leap;
    bool m_isNew = true; // True: the number has not moved yet.
};

template <>
Class& classOf<FIght_HurtHp>();
