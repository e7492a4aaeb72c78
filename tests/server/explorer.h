// A player who walks through a mission by himself: on its own map, by the game's own rules of dungeons and fights. Only
// the fights have no pictures.

#pragma once

#include "Games/dungeon.h"
#include "server/asking.h"

class Explorer : public Dungeon, protected Asking {
public:
    struct Result {
        int won = 0, fights = 0, rounds = 0, falls = 0, steps = 0, traps = 0;
        double life = 0, food = 0; // The shares of life left after the fights, summed up; the price of what was eaten.
        double explored = 0;
    };

    explicit Explorer(const char* start);
    ~Explorer() override;

    bool isAwake = true; // False: he only strikes, at whoever comes first, and never eats.
    bool passes(const std::string& mission, Result&); // All that there is, then the exit. False when he is beaten.

protected:
    void TestBody() override { }
    Player& account();
    void gather(); // Takes the party as the formation has it.

    std::vector<std::pair<int, Ref<RoleModel>>> m_party; // The party by seat.

private:
    enum class Aim { Thing, Monster, Portal, Exit, Nothing }; // Aims, the preferred ones first.
    struct Goal {
        Aim aim;
        int strength = 0; // The monster's strength.
    };
    struct Way {
        Goal goal;
        std::vector<Square> squares;
    };

    bool answersWhatIsOpen();
    bool usesWhatIsNear();
    void walkOn();
    std::vector<Way> ways() const; // The ways to all that he can reach unharmed.
    std::map<Square, Goal> goals() const;
    void fight();
    void eat();
    void buy();

    Result* m_result = nullptr;
    Value m_fight;
    bool m_isBack = false;
    std::set<Square> m_seen, m_used;
    std::map<Square, int> m_travels; // The number of travels by portal.
};
