// Buffs that explode: bombs on a fighter, which go off after some rounds, and scenes, some of which burn in each.

#include "Games/Fights/Buffs/Fight_Buff.h"
#include "Games/Fights/Fight.h"
#include "Games/Fights/damage.h"
#include "Games/Fights/fight_words.h"
#include "Games/Models/records.h"
#include "StaticDatas/SData_Buff.h"
#include "StaticDatas/SData_EventNames.h"
#include "StaticDatas/SData_Skills.h"
#include "object/random.h"
#include "shell/MainManager.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/MyView/MyMC.h"

using Buffs = SData_Buff;

void Fight_Buff::loadBomb()
{
    const Value& bomb = dicSpeValues;
    TypeAtk = bomb["属性"].text();
    TypeArea = bomb["范围"].text();
    boomSwf = bomb["swf"].isAbsent() ? "SWF_FightView" : bomb["swf"].text();
    boomUrl = bomb["url"].text();
    Ani_hurtFrame = bomb["Ani_hurtFrame"];
    if (!fromRole) // A bomb from nobody has no strength, and hurts nobody.
        return;
    const int share = bomb["攻击p"].integer();
    const bool isPhysical = TypeAtk == SData_Skills::TypeAtk_Physics.text();
    const bool isMagic = TypeAtk == SData_Skills::TypeAtk_Magic.text();
    const bool isBoth = TypeAtk == SData_Skills::TypeAtk_PhyMag.text();
    if (isPhysical || isBoth)
        atkP0 = percentOf(fromRole->value(attr::物攻), share);
    if (isMagic || isBoth)
        atkM0 = percentOf(fromRole->value(attr::魔攻), share);
    if (isPhysical)
        atkM0 = fromRole->value(attr::武器魔攻);
    if (isMagic)
        atkP0 = fromRole->value(attr::武器物攻);
    hitRadio = fromRole->value(attr::命中);
}

bool Fight_Buff::onScenceRoundF()
{
    if (!isScence || end)
        return false;
    if (TypeLast == Buffs::TypeLast_delay) {
        if (--lastRounds == 0) {
            onBoomF();
            return true;
        }
        onShowIconF();
    } else if (TypeLast == Buffs::TypeLast_rounds) {
        --lastRounds;
        onBoomAtkF();
        if (lastRounds == 0)
            endF();
    }
    return false;
}

void Fight_Buff::onBoomF()
{
    destroy(mcBoom);
    m_lastFrame = -1;
    isBooming = true;
    if (Role->fight->stage().explode(*this))
        return;
    const auto* frames = Ani_hurtFrame.as<List>();
    for (int strikes = frames ? frames->length() : 1; strikes > 0; --strikes)
        onBoomAtkF();
}

bool Fight_Buff::strikesAtFrame()
{
    const int frame = mcBoom->currentFrame();
    if (std::exchange(m_lastFrame, frame) == frame) // A clip may show one for two frames of the game.
        return false;
    return isAmong(frame, Ani_hurtFrame);
}

void Fight_Buff::onScenceBuffEnterF()
{
    if (!isBooming)
        return;
    const Ref<Fight_Buff> kept = this;
    if (!mcBoom)
        return onBoomEndF();
    if (strikesAtFrame())
        onBoomAtkF();
    if (!mcBoom) // The strike has ended the fight.
        return;
    mcBoom->enterPlayF();
    if (!mcBoom->isComplete())
        return;
    if (Ani_hurtFrame.isAbsent())
        onBoomAtkF();
    onBoomEndF();
}

void Fight_Buff::onBoomAtkF()
{
    if (TypeArea == "单体")
        return onAtkTarF(Role);
    if (TypeArea == "全体")
        for (Fight_Role* one : Role->fight->living(Role->camp))
            onAtkTarF(one);
}

void Fight_Buff::onAtkTarF(Fight_Role* target)
{
    if (target->isDead)
        return;
    if (Random::next() * 100 > hitRadio - (target->value(attr::闪避) + target->value(attr::闪避2)))
        target->fight->stage().showNumber(*target, record({ { "闪避", true } }));
    else
        atkTarReal(target, atkP0, atkM0);
}

void Fight_Buff::onBoomEndF()
{
    isBooming = false;
    if (!isScence && Role)
        --Role->busy;
    destroyF();
    MainManager::getInstence()->MEM->dispatchF(SData_EventNames::Fight_ScenceBuffEnd);
}
