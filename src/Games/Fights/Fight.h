// A party against monsters, in rounds by speed, until one side has fallen. The client computes all of it; the server
// hears the result.
//
//     const Ref<Fight> fight = make<Fight>(fightInfo);
//     fight->start(); // Begins without a screen.
//     fight->run();
//     if (fight->isWin) ...
//
// A turn: onNextRoleF, the choice (see fight_choice), the skill, onNowRoleEndF, and the counterattacks of those who
// were hit.
//
// The class has two source files: Fight.cpp has the course of the fight, Fight_places.cpp who stands where.

#pragma once

#include "Games/Fights/Buffs/Fight_Buff.h"
#include "Games/Fights/FightStage.h"
#include "Games/Fights/Fight_Role.h"
#include "Games/Fights/TurnOrder.h"
#include "Games/Fights/target_areas.h"

class MyEventManagerOne;

class Fight final : public Object {
public:
    Fight();
    ~Fight() override;
    // {"role": records of the fighters, "掉落": things by the slot of the enemy who drops them}
    void construct(const Value& info);
    void destroyF();

    void start(FightStage& stage = FightStage::dark);
    void enterF(); // A frame.
    // Runs the fight to its end without a screen. `mostRounds` stops sides that heal faster than they strike.
    void run(int mostRounds = 1000);
    void later(int frames, const Function& call); // Calls after so many frames, unless the fight has gone by then.

    void onNextRoleF(const Ref<Fight_Role>& next); // Begins the fighter's turn. Null: the round is over.
    void onNowRoleEndF(); // The turn is over.
    void onCheckScenceBuff(); // Lets each scene act at the beginning of a round; goes on after an explosion.
    void onWantEscapeF(); // The party has fled.

    const std::vector<Ref<Fight_Role>>& fighters() const { return m_fighters; } // The fighters in the record's order.
    std::vector<Fight_Role*> living(int camp) const;
    Ref<Fight_Role> getRoleByPostion(int po, int camp) const; // Finds the fallen, too. Null: an empty slot.
    Ref<Fight_Role> getRole(const Value& id) const { return Dic_roles->get(id).as<Fight_Role>(); }
    // The slots that count as a row: where nobody was placed, the next one takes the blows.
    Ref<List> getFrontPos(int camp) const;
    Ref<List> getMiddlePos(int camp) const;
    Ref<List> getBackPos(int camp) const;

    FightStage& stage() const { return *m_stage; }
    const TurnOrder& order() const { return m_order; }
    int getRage(int camp) const;
    void addRage(int camp, int amount);
    void addScenceBuff(const Made<Fight_Buff>& buff) { m_sceneBuffs.push_back(existing(buff)); }
    const std::vector<Made<Fight_Buff>>& sceneBuffs() const { return m_sceneBuffs; }
    Ref<List> Arr_scenceBuff() const;

    // Each thing that somebody did, for the server's log; see FightLog. Without a reader nothing is written.
    Function onReport;
    Ref<MyEventManagerOne> events; // The listeners that last as long as the fight.

    Value fightInfo;
    Ref<Map> Dic_roles = dictionary(); // The fighters by id, with those who have died.
    Ref<Fight_Role> nowRole; // The fighter whose turn or counterattack it is.
    int rounds = 0;
    int camp2Power = 0; // The enemies' rage.
    bool isWaitingSelect = false;
    bool isWin = false;
    bool isEscape = false;
    bool isOver = false;
    Ref<List> Arr_escapeEnemy = list(); // Slots of those who fled.

private:
    struct Counter {
        Ref<Fight_Role> from, against;
    };
    struct Delay {
        int frames;
        Function call;
    };

    void placeFighter(const Value& info);
    void layFormationBuff(const Ref<Fight_Role>&);
    bool wasPlacedIn(areas::Row, int camp) const; // Counts those who have fallen since, too.

    void startRound();
    void getNextRole();
    void handOver();
    bool endIfDecided();
    void waitForChoice();
    void onSelectSkill(const Value& choice);
    void useSkill(const Value& choice);
    void report(const char* what) const;

    void countHits();
    void nextCounter();

    void onDeath(const Value& fighter);
    void onRageSpent(const Value& payment);

    FightStage* m_stage = &FightStage::dark;
    std::vector<Ref<Fight_Role>> m_fighters;
    TurnOrder m_order;
    std::vector<Made<Fight_Buff>> m_sceneBuffs;
    std::vector<Made<Fight_Buff>> m_unchecked; // Scenes that have not acted in this round.
    std::vector<Counter> Arr_waiteConter;
    int m_countersThisTurn = 0;
    Made<Fight_Action_SkillDefault> m_used; // The skill of this turn.
    std::vector<Delay> m_delays;
    Ref<MyEventManagerOne> m_wait; // The listener for a choice or an explosion.
};

template <>
Class& classOf<Fight>();
