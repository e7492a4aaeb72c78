// The end of a fight: the server hears how it went, the party gets what it answers, and goes on from there.

#pragma once

#include "Games/Fights/Fight.h"

class Fight_Result final : public Object {
public:
    void construct(const Ref<Fight>& fight, const Function& onDone); // Sends the result.
    void destroyF();

    void leadBack() const; // Leads into the dungeon, or after a defeat to its settlement.

private:
    Ref<RoleModel> heroOf(const Fight_Role&) const; // The party's hero in the dungeon; null for an enemy.
    void releaseBuffs();
    void onReply(const Value& reply);
    void changeHeroes(const Value& reply) const;
    void placeLoot(const Value& reply) const;
    Text square() const;

    Ref<Fight> m_fight;
    Function m_onDone;
    Ref<Map> m_lasting = dictionary(); // The buffs that heroes take along, by id.
};

template <>
Class& classOf<Fight_Result>();
