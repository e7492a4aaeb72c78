// A player who plays by himself: by the game's own rules of fights, and through the server's commands. He walks no
// maps.

#pragma once

#include "server/served.h"

class Traveller : public Served {
public:
    struct Result {
        int won = 0, fights = 0, rounds = 0, falls = 0;
        double life = 0, food = 0; // After each fight, of all; what was eaten, in gold.
    };

    explicit Traveller(const char* start) : Served(start) { }

    static void seed(int seed, GameServer& server);
    bool passes(const std::string& mission, Result&); // All its fights, chests and secrets. False when he is beaten.
    // Spends what he has as a sensible player would: on friends, skills, clothes, stars and food.
    void prepare();
    std::string state() const; // In a line

    using Served::device;
    using Served::server;

private:
    void TestBody() override { }

    void gather();
    bool wins(const Value& fight, int square, Result&);
    void eat(Result&);

    void claim();
    void hire();
    void line(); // Up in the formation
    void dress();
    void learn();
    void improve();
    void shop();

    std::vector<std::pair<int, Ref<RoleModel>>> m_party; // By seat
};
