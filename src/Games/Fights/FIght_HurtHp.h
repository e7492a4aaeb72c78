// A number that pops out of a fighter: damage, a critical hit, a dodge or a heal.

#pragma once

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
    void enterF();

    bool end = false;

private:
    Ref<MyMC> m_clip;
    Ref<MyViewNumsController> m_number;
    double vx = 0, vy = 0, ay = 0;
};

template <>
Class& classOf<FIght_HurtHp>();
