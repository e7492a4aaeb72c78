// What a fighter does when a key changes. Directions are those of the screen.

#pragma once

#include "object/text.h"

class BasicPerson;

struct HeldKeys {
    int keyX = 0; // -1: left, 1: right
    int keyY = 0; // -1: up, 1: down
    int keyA = 0, keyB = 0, keyC = 0; // The heavy blow, the light one, and the guard.
    int key_X = 0, key_Y = 0, key_Z = 0; // He dodges to the left, crosses to the other line, dodges to the right.

    void hold(const Text& key, bool isKeyDown); // Only notes it.
};

class PersonKeys : public HeldKeys {
public:
    void key_up(bool isKeyDown);
    void key_down(bool isKeyDown);
    void key_left(bool isKeyDown) { turnKey(-1, isKeyDown); }
    void key_right(bool isKeyDown) { turnKey(1, isKeyDown); }
    void key_a(bool isKeyDown);
    void key_b(bool isKeyDown);
    void key_c(bool isKeyDown);
    void key_x(bool isKeyDown);
    void key_y(bool isKeyDown);
    void key_z(bool isKeyDown);
    void jumpLine(); // To the other line of the floor.
    void skillPlay(const Text& label); // Cuts into what he does, where a frame lets him.
    Text delayHitPlay; // What follows as soon as his clip goes on.

    bool defaultContralRun = false; // Whoever is led by keys runs,
    int moveState = 0; // unless this is 1.

protected:
    explicit PersonKeys(BasicPerson& person) : m_person(person) { }
    void playDelayed(); // His clip goes on.

private:
    void turnKey(int way, bool isKeyDown);
    void startWay(int way, bool isDouble);
    void strikeInAir();
    bool plays(const Text& label);
    bool throwsWith(const Text& label);
    Ref<List> checkBeitou() const;
    void strikeTwofold(double window);
    void dodge(int way);

    BasicPerson& m_person;
    double m_leftTime = 0, m_rightTime = 0, m_heavyTime = 0, m_lightTime = 0, m_guardTime = 0; // The last presses.
};
