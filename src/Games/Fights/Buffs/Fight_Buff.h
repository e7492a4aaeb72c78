// A lasting state, laid on a fighter or on the fight, as its row of SData_Buff describes it: values that change, marks
// that stop or redirect actions, heals and losses, explosions. It acts at the one check that the row names.
//
// Kinds with rules of their own replace virtual methods. Those hold already while the buff is being laid.
//
// The class has several source files: Fight_Buff.cpp has its life from the laying to the end,
// Fight_Buff_effects.cpp when it acts and what it does, Fight_Buff_explosions.cpp the bombs.

#pragma once

#include "object/class.h"

class Fight_Role;
class MyMC;

class Fight_Buff : public Object {
public:
    Fight_Buff();
    ~Fight_Buff() override;
    // A buff without a holder only has the row's values. One that is refused has no holder afterwards.
    // `info`: what it comes from, such as the hit.
    void construct(Fight_Role* holder, const Value& row, Fight_Role* from = nullptr, const Value& info = nullptr);
    void destroyF();
    void initByDic(const Value& fields); // Takes fields from the piece of equipment that carries the buff.

    virtual bool checkCanCreat(const Value& info);
    bool onCheckSameBuff();
    virtual void onSuperpose(Fight_Buff* held); // Called on a new buff that gives way to the held one of its kind.
    void onStartF();

    virtual void checkF(const Key& key, const Value& info); // Acts if this is its moment and its conditions hold.
    virtual void onEffectF(const Key& key, const Value& info);
    virtual void onChangeValues(const Text& kind); // "增加" adds its values to the holder's, "减少" takes them back.
    void onPureTarF(Fight_Role* target);

    virtual void onRoundF(); // The holder's turn begins.
    bool onScenceRoundF(); // A round begins. True when an explosion does, too.
    void enterF(); // A frame of the fight.
    void onScenceBuffEnterF();
    void onRoleDeadF();
    void onShowIconF(); // Tells how many rounds are left.
    void onRemoveIconF();
    Value icon() const; // A Fight_BuffIcon, if it shows one.
    void onShowActAni(); // Shows that it acts, when its holder says so.
    virtual void endF();
    void takeOff(const char* kind, const Value& amount) const; // Takes 30 or "30%" off the hit's "物理" or "魔法".

    void onAtkTarF(Fight_Role* target); // The explosion reaches him, and may miss.
    void atkTarReal(Fight_Role* target, int physical, int magic);

    Value ID;
    Text Name, strIntro;
    bool isBad = false;
    bool isScence = false; // True: the buff belongs to the fight.
    Key TypeCreat, TypeLast, TypeCheckTime, TypeEffect, TypeSuperpose;
    Text TypeAct, TypeActNeed;
    Ref<List> arrTypeAct; // The parts of a TypeAct such as "必定+概率".
    int lastRounds = 0;
    Text costValueName;
    int costValueNum = 0;
    bool costIsFouce = false;
    Value dicSpeValues = nullptr; // The buff's own copy of "特殊".
    Fight_Role* fromRole = nullptr;
    Fight_Role* Role = nullptr;
    bool end = false;
    bool pause = false;
    Ref<Map> dic_values; // Amounts by the value's name: a number, or a text such as "10%".
    Ref<Map> haveChangedValues; // The amounts that the holder has got of it.

    // The buff's looks: names in "SWF_FightView", and heights: 上, 中 or 下.
    Text URL_Icon, URL_Mc, URL_McEnd, TypeAniPosition, URL_McG, URL_McGEnd, TypeAniPositionG;
    Text URL_生效Mc, URL_生效McG, 生效Mc位置, 生效Mc位置G;
    Ref<Object> pictures; // The pictures that the stage shows of it.

    // An explosion strikes with what its maker was worth when he laid it.
    Text boomSwf, boomUrl, TypeAtk, TypeArea;
    int atkP0 = 0, atkM0 = 0, hitRadio = 0;
    Value Ani_hurtFrame;
    Ref<MyMC> mcBoom;
    bool isBooming = false;

private:
    void readRow(const Value& row);
    void loadBomb();
    void attach();

    bool holds(const Text& condition, const Value& info) const;
    bool isTargetOf(const Value& chosen) const;
    void payCost();
    void countDown();
    void add(const Text& name, const Value& value);
    int amountOf(const Key& name, const Value& value) const;
    bool actOnRow(const Value& info, bool (Fight_Role::*stands)() const);
    void reduceHurt();
    bool strikeBack(const Value& hit);

    void onBoomF();
    void onBoomAtkF();
    void onBoomEndF();
    bool strikesAtFrame();

    int m_lastFrame = -1; // The explosion's frame that was seen last.
};

template <>
Class& classOf<Fight_Buff>();

// The compiled object, also behind a script that extends it: it has the fields.
template <class T>
T* compiled(const Made<T>& made)
{
    return made.native() || !made ? made.native() : dynamic_cast<T*>(made.object()->extended());
}

// A buff that is to be kept. A script may hand over something else: it hears so here, before the fight asks the buff.
const Made<Fight_Buff>& existing(const Made<Fight_Buff>&);
