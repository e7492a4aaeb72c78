// A player who walks through a mission by himself: on its own map, by the game's own rules of dungeons and fights. Only
// the fights have no pictures.

#pragma once

#include "Games/dungeon.h"
#include "server/asking.h"

class Explorer : public Dungeon, protected Asking {
public:
    struct Result {
        int won = 0, fights = 0, rounds = 0, falls = 0, steps = 0, traps = 0;
        double life = 0, food = 0; // After each fight, of all; what was eaten, in gold.
        double explored = 0;
    };

    explicit Explorer(const char* start);
    ~Explorer() override;

    bool isAwake = true; // Else he only strikes, at whoever comes first, and never eats.
    bool passes(const std::string& mission, Result&); // All that there is, then the exit. False when he is beaten.

protected:
    void TestBody() override { }
    Player& account();
    void gather(); // The party, as the formation has it.

    std::vector<std::pair<int, Ref<RoleModel>>> m_party; // By seat

private:
    enum class Aim { Thing, Monster, Portal, Exit, Nothing }; // In this order.
    struct Goal {
        Aim aim;
        int strength = 0; // Of a monster
    };
    struct Way {
        Goal goal;
        std::vector<Square> squares;
    };

    bool answersWhatIsOpen();
    bool usesWhatIsNear();
    void walkOn();
    std::vector<Way> ways() const; // To all that he can reach unharmed.
    std::map<Square, Goal> goals() const;
    void fight();
    void eat();
    void buy();

    Result* m_result = nullptr;
    Value m_fight;
    bool m_isBack = false;
    std::set<Square> m_seen, m_used;
    std::map<Square, int> m_travels; // By portal
};
