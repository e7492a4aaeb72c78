/*
 * Strikes a row of enemies one after the other in a single use of the skill. checkAtkF draws up
 * arrTars and sends a flying object at the first; onAtkTarF strikes whoever stands at indexTar,
 * moves the index on and books itself for 15 frames later. When the index has passed the last
 * target, the pictures are destroyed and the action ends. resetF has to come before each use,
 * since it sets the index and m_hasBegun back.
 */
#include "Games/Fights/Actions/Fight_Action_Skill_Lighting.h"

#include "Games/Fights/Fight.h"
#include "Games/Fights/fight_words.h"
#include "StaticDatas/SData_Buff.h"
#include "StaticDatas/SData_Skills.h"
#include "object/random.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(Fight_Action_Skill_Lighting, Fight_Action_SkillDefault, indexTar, arrTars, Arr_mcBall, Arr_mcLine);

static constexpr int framesBetweenLeaps = 15;

void Fight_Action_Skill_Lighting::construct(Fight_Role* role)
{
    Fight_Action_SkillDefault::construct(role);
    TypeAni = SData_Skills::TypeAni_Fly;
}

void Fight_Action_Skill_Lighting::destroyF()
{
    Tool_ObjUtils::destroyF_One(Arr_mcBall);
    Tool_ObjUtils::destroyF_One(Arr_mcLine);
    arrTars = list();
    Fight_Action_SkillDefault::destroyF();
}

void Fight_Action_Skill_Lighting::resetF()
{
    indexTar = 0;
    m_hasBegun = false;
    Arr_mcBall = list();
    Arr_mcLine = list();
    Fight_Action_SkillDefault::resetF();
}

void Fight_Action_Skill_Lighting::checkAtkF()
{
    // Set first, so that the end of the fighter's motion no longer ends the action; from here on
    // onAtkTarF does that.
    m_hasBegun = true;
    const Ref<List> enemies = list();
    // The camps are 1 and 2, so 3 minus one's own gives the other.
    for (Fight_Role* one : Role->fight->living(3 - Role->camp))
        enemies->add(one);
    arrTars = onGetRandomTars(enemies);
    auto* first = arrTars->at(0).as<Fight_Role>();
    if (first)
        onCreatFlyObj(first);
    else
        onAtkTarF(nullptr);
}

void Fight_Action_Skill_Lighting::onAniEndF()
{
    if (!m_hasBegun) // He fell before he could strike, or his motion was too short.
        end();
}

// Keeps the list's order, but puts the fighter at nowSelectTar in front. Once another one taunts,
// everybody but those two is dropped and kept out: with room for 3 and A, taunting B and selected
// C in this order, the result is C, B.
Ref<List> Fight_Action_Skill_Lighting::onGetRandomTars(const Ref<List>& from)
{
    const int most = Dic_Values["攻击人数"].integer();
    const Ref<List> chosen = list();
    bool isTaunted = false;
    for (const Value& one : std::vector(from->items)) {
        auto* target = one.as<Fight_Role>();
        if (!target)
            continue;
        target->checkBuffF(SData_Buff::BuffCheckType_Random);
        const bool taunts = target->isMarked(mark::唯一);
        if (target->Position == Role->nowSelectTar) {
            chosen->items.insert(chosen->items.begin(), one);
            if (taunts)
                break;
        } else if (!isTaunted) {
            if (taunts) {
                isTaunted = true;
                const auto* first = chosen->at(0).as<Fight_Role>();
                chosen->length(first && first->Position == Role->nowSelectTar ? 1 : 0);
            }
            chosen->add(one);
        }
        if (chosen->length() >= most)
            break;
    }
    // The loop above counts only after adding, so an "攻击人数" of 0 lets one in, who is taken out
    // again here.
    while (chosen->length() > most)
        chosen->items.erase(chosen->items.begin() + Random::below(chosen->length()));
    return chosen;
}

void Fight_Action_Skill_Lighting::onAtkTarF(Fight_Role*)
{
    if (!Role)
        return;
    // The blow may release the last other hold on this action, which is still used afterwards.
    const Ref<Fight_Action_Skill_Lighting> kept = this;
    auto* target = arrTars->at(indexTar).as<Fight_Role>();
    if (!target) {
        Tool_ObjUtils::destroyF_One(std::exchange(Arr_mcBall, list()));
        Tool_ObjUtils::destroyF_One(std::exchange(Arr_mcLine, list()));
        return end();
    }
    const int whole = AtkP;
    // The loss grows evenly with the index: with AtkP 200 and "衰减" 20 the blows have 200, 160,
    // 120. AtkP is put back after each, or the losses would multiply.
    AtkP = toInt32(whole - orZero(Dic_Values["衰减"]) * whole * indexTar * 0.01);
    Fight_Action_SkillDefault::onAtkTarF(target);
    AtkP = whole;
    if (!Role) // The fight is over.
        return;
    Role->fight->stage().onLeap(*this, *target);
    ++indexTar;
    Role->fight->later(framesBetweenLeaps, whileAlive(this, [this] { onAtkTarF(nullptr); }));
}
