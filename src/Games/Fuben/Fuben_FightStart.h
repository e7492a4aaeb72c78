// Monsters attack: the fight takes the place of the dungeon's screen.

#pragma once

#include "Games/Fuben/Fuben_Duty.h"

class MAP_EventEnemy;

class Fuben_FightStart final : public Fuben_Duty {
public:
    Fuben_FightStart();
    ~Fuben_FightStart() override;
    void onWantFightF(const Ref<MAP_EventEnemy>&);
    static int getFightPoFromFormationPo(int seat) { return seat == 2 ? 1 : seat - 2; }

private:
    void start() override;
    void netStartFightF(const Value& reply);
    Ref<Map> fightInfo(const Value& id, const Value& reply) const; // The record that the fight needs.

    Ref<MAP_EventEnemy> m_enemy;
};

template <>
Class& classOf<Fuben_FightStart>();
