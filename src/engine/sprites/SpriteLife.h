// What a sprite is as a fighter: his camp, his hit points, what he is worth, and how he is struck and dies.
//
// His fight data is a record of the host or of a table: `group`, `hp`, `maxHP`, `exp`, `coin`, `reputation`, `Height`
// (his size in percent), `skill`, what concerns his AI (`cd`, `action`, `actionCD`, `ai`), and the names of tables of
// what he leaves: `rewardpa_g`, and `rewardpa_` with a job's number.

#pragma once

#include "object/list.h"

#include <vector>

class QGameSprite;

class SpriteLife {
public:
    static constexpr const char* EVENT_DIE = "eventDie";
    static constexpr const char* EVENT_MODIFY_HP = "eventModifyHp"; // With the change.
    // With { gs: the attacker }. Whoever counts hits tells it.
    static constexpr const char* EVENT_UNDER_ATTACK = "eventUnderAttack";

    Value fightData() const { return m_fightData; } // A copy, with numbers in place of their texts.
    void fightData(const Value&);
    Value mo; // The fight data as it was given.
    Text group; // Those of one camp do not strike each other.
    int money = 0, exp = 0, reputation = 0; // What his death is worth.
    Value propArr; // What he leaves: { pid, num }, or null.

    void modifyHP(double change, const Value& point = nullptr); // The number rises at the point's y, or from his head.
    void die();
    void apart(double xp = 30, double yp = -50); // He breaks into his parts.
    double hp = 100, maxHP = 100;
    bool isNoDie = false; // He keeps his last hit point.
    bool isDie = false;
    bool isApart = false;
    bool isRigidBody = false; // Blows do not stop him.
    unsigned hitColor = 0xFFFFFF; // The colour of the numbers.

    // A hit throws him back and makes him red for a moment: { o, onHit: { type, hox, hoy, d_label, f_label } }.
    void underAttack(const Value& hit, const Value& list, const Ref<QGameSprite>& attacker);
    bool clickA(); // The attack button: true if a label has followed.

    // Hits that he took, by their attackers, and dealt, by those who were struck. The latter are forgotten after a
    // while.
    Ref<Map> addHitNum(const Ref<QGameSprite>& attacker, const Value& hit);
    void clearHitNum();
    Ref<Map> addAttackHitNum(const Ref<QGameSprite>& victim, const Value& hit);
    void clearAttackHitNum();
    int hitNum = 0, attackHitNum = 0;
    Ref<Map> hitNumCatch, attackHitNumCatch; // Lists of what was given; null without any.

protected:
    explicit SpriteLife(QGameSprite& sprite) : m_sprite(sprite) { }
    bool countsHit(const Value& body, const Value& strike, const Ref<QGameSprite>& victim, int hitNum);
    void forgetLife();

private:
    void drawProps();

    QGameSprite& m_sprite;
    Value m_fightData;
    bool m_hasSentThrower = false;
    int m_countTimer = 0;
    int m_colorTimer = 0;
    int m_fadeTimer = 0;
};
