// A player who plays by himself, and spends between the missions what he has.

#pragma once

#include "server/explorer.h"

class Traveller : public Explorer {
public:
    explicit Traveller(const std::string& start); // "new": with what a new player has, but the tutorial learnt.

    static void seed(int seed, GameServer& server);
    // Spends what he has as a sensible player would: on friends, skills, clothes, stars and food.
    void prepare();
    std::string state() const; // His state in a line.

    using Played::device;
    using Played::server;

private:
    struct Step { // A step in what somebody knows.
        double price;
        int hero = 0, skill = 0;
        int books = 0; // Books that he lacks.
    };
    double mealsAhead() const { return 200.0 * player->Lv; }

    void claim();
    void hire();
    void line(); // Lines the heroes up in the formation.
    void dress();
    void learn();
    void learnMore();
    void improve();
    void shop();
};
