/*
 * Carries a buff from its laying to its release. construct copies the row into the fields and asks
 * checkCanCreat; if that agrees, attach hands the buff to its fighter or to the fight and onStartF
 * gives it its first check. onRoundF then counts the rounds and takes the cost, until endF gives
 * back the changed values and destroyF cuts the ties. Calls into the fight can end the buff
 * midway, which is why Role and `end` are tested again after them.
 */
#include "Games/Fights/Buffs/Fight_Buff.h"

#include "Games/Fights/Fight.h"
#include "Games/Fights/fight_words.h"
#include "Games/Models/records.h"
#include "StaticDatas/SData_Buff.h"
#include "object/serial.h"
#include "shell/Config.h"
#include "shell/Tool_ObjUtils.h"
#include "shell/warn.h"
#include "ui/MyView/MyMC.h"

REFLECT(Fight_Buff, Object, initByDic, checkCanCreat, onCheckSameBuff, onSuperpose, onStartF, checkF, onEffectF,
    onChangeValues, onPureTarF, onRoundF, onScenceRoundF, enterF, onShowIconF, onRemoveIconF, readonly(icon),
    onShowActAni, onScenceBuffEnterF, onRoleDeadF, endF, onAtkTarF, atkTarReal, ID, Name, strIntro, isBad, isScence,
    TypeCreat, TypeLast, TypeCheckTime, TypeEffect, TypeSuperpose, TypeAct, TypeActNeed, lastRounds, costValueName,
    costValueNum, costIsFouce, dicSpeValues, fromRole, Role, end, pause, dic_values, haveChangedValues, arrTypeAct,
    URL_Icon, URL_Mc, URL_McEnd, TypeAniPosition, URL_McG, URL_McGEnd, TypeAniPositionG, URL_生效Mc, URL_生效McG,
    生效Mc位置, 生效Mc位置G, pictures, boomSwf, boomUrl, TypeAtk, TypeArea, atkP0, atkM0, hitRadio, Ani_hurtFrame,
    mcBoom, isBooming);

using Buffs = SData_Buff;

// Laying

Fight_Buff::Fight_Buff() = default;
Fight_Buff::~Fight_Buff() = default;

void Fight_Buff::construct(Fight_Role* holder, const Value& row, Fight_Role* from, const Value& info)
{
    // Set before the row is read, because a cost in "生命" is reckoned from the holder's hpMax.
    Role = holder;
    fromRole = from;
    readRow(row);
    // Rounds that come with the cause go before those of the row. They are taken out of the
    // caller's own map, so whoever reads that map later doesn't find them.
    if (const Value rounds = info["持续回合"]; rounds && info.as<Map>()) {
        lastRounds = rounds.integer();
        info.as<Map>()->remove("持续回合");
    }
    if (TypeEffect == Buffs::TypeEffect_boom && !dicSpeValues.isAbsent())
        loadBomb();
    if (!Role)
        return;
    if (checkCanCreat(info))
        attach();
    else
        Role = nullptr;
}

void Fight_Buff::readRow(const Value& row)
{
    ID = row["ID"];
    take(Name, row["Name"]);
    take(strIntro, row["介绍"]);
    take(isBad, row["异常状态"]);
    isScence = row["场景buff"] == true;
    take(TypeCreat, row["生成条件"]);
    take(TypeLast, row["持续方式"]);
    take(TypeAct, row["生效条件"]);
    take(TypeActNeed, row["条件目标"]);
    take(TypeCheckTime, row["生效时间"]);
    take(TypeEffect, row["生效方式"]);
    take(lastRounds, row["持续回合"]);
    take(TypeSuperpose, row["叠加"]);
    take(URL_Icon, row["图标"]);
    if (!row["消耗属性名"].isAbsent()) {
        costValueName = row["消耗属性名"].text();
        costValueNum = row["消耗属性量"].integer();
        costIsFouce = row["消耗强制"] == true;
        // The row gives a fraction here: 0.1 with an hpMax of 500 costs 50. Without a holder the
        // name and the amount stay as they were read.
        if (costValueName == "生命" && Role) { // Such a cost is a share of his whole life.
            costValueName = "hp";
            costValueNum = toInt32(row["消耗属性量"].number() * Role->value(attr::hpMax));
        }
    }
    if (!row["动画"].isAbsent() || !row["动画G"].isAbsent()) {
        take(URL_Mc, row["动画"]);
        take(URL_McEnd, row["动画end"]);
        take(TypeAniPosition, row["动画坐标"]);
        take(URL_McG, row["动画G"]);
        take(URL_McGEnd, row["动画Gend"]);
        take(TypeAniPositionG, row["动画坐标G"]);
    }
    take(URL_生效Mc, row["URL_生效Mc"]);
    take(URL_生效McG, row["URL_生效McG"]);
    take(生效Mc位置, row["生效Mc位置"]);
    take(生效Mc位置G, row["生效Mc位置G"]);
    // For a single condition arrTypeAct stays null, and onRoundF then compares TypeAct itself.
    if (TypeAct.view().find('+') != std::string_view::npos)
        arrTypeAct = TypeAct.characters()->split("+");
    dic_values = record();
    for (const auto& [name, value] : entriesOf(row["属性"]))
        dic_values->set(name, value);
    // The copy must be the buff's own: payCost writes "生效" into it, which would otherwise reach
    // all buffs of this row.
    if (const Value special = row["特殊"]; !special.isAbsent())
        dicSpeValues = deepCopy(special);
}

void Fight_Buff::attach()
{
    // Held until the end of the laying, since the first check may already end the buff. That check
    // comes last, when the holder or the fight already has the buff in its keeping.
    const Ref<Object> self = this;
    Role->fight->stage().onBuff(*this);
    if (isScence)
        Role->fight->addScenceBuff(self);
    else
        Role->addBuff(self);
    onStartF();
}

const Made<Fight_Buff>& existing(const Made<Fight_Buff>& buff)
{
    return compiled(buff) ? buff : throw Error("what was handed over is no buff");
}

// A name that is unknown or can't be set only brings a warning; the remaining fields are still
// taken.
void Fight_Buff::initByDic(const Value& fields)
{
    for (const auto& [name, value] : entriesOf(fields)) {
        const Member* field = objectClass().find(name.toText());
        if (field && field->set)
            field->set(this, value);
        else
            warn({ Name + "：buff修改属性错误：" + name.toText() });
    }
}

// Being refused can still have an effect: onCheckSameBuff may have prolonged the held buff by
// then. After it the holder's other buffs get their check, in which they can mark him with buff抵抗,
// so the mark is read last.
bool Fight_Buff::checkCanCreat(const Value& info)
{
    if (!onCheckSameBuff() || (TypeCreat == Buffs::TypeCreat_hit && info.isAbsent()))
        return false;
    Role->checkBuffF(Buffs::BuffCheckType_otherBuff, Name);
    return !Role->isMarked(mark::buff抵抗);
}

// Returns false if the holder already has a buff with this ID and the kind doesn't stack.
// TypeSuperpose_need passes its rounds on to the held one first, TypeSuperpose_only is simply
// dropped.
bool Fight_Buff::onCheckSameBuff()
{
    if (isScence || (TypeSuperpose != Buffs::TypeSuperpose_need && TypeSuperpose != Buffs::TypeSuperpose_only))
        return true;
    for (const Made<Fight_Buff>& held : Role->buffs)
        if (compiled(held)->ID == ID) {
            if (TypeSuperpose == Buffs::TypeSuperpose_need)
                onSuperpose(compiled(held));
            return false;
        }
    return true;
}

void Fight_Buff::onSuperpose(Fight_Buff* held)
{
    // The longer time counts, not the sum: 5 new rounds on 2 held ones make 5, and 2 on 5 change
    // nothing.
    if (TypeLast != Buffs::TypeLast_rounds || lastRounds <= held->lastRounds)
        return;
    held->lastRounds = lastRounds;
    held->onShowIconF();
}

void Fight_Buff::onStartF() { checkF(Buffs::BuffCheckType_BuffStart, nullptr); }

// Rounds

void Fight_Buff::onRoundF()
{
    if (end || isScence)
        return;
    countDown();
    const Text cost = Buffs::TypeAct_Cost.text();
    const bool costs = arrTypeAct ? arrTypeAct->indexOf(cost) >= 0 : TypeAct == cost;
    // The countdown may just have ended the buff or set off its explosion; neither pays any more.
    if (!end && !isBooming && costs)
        payCost();
}

void Fight_Buff::countDown()
{
    if (TypeLast == Buffs::TypeLast_rounds) {
        // Ends below 0, not at 0: a buff with 2 rounds shows 1, then 0, and ends at the third
        // turn.
        if (--lastRounds < 0)
            return endF();
        onShowIconF();
    } else if (TypeLast == Buffs::TypeLast_delay) {
        // A delayed one goes off on reaching 0, so 2 rounds mean the second turn.
        if (--lastRounds == 0) {
            // destroyF lowers this again for a buff that is booming. The two must stay in balance.
            ++Role->busy;
            return onBoomF();
        }
        onShowIconF();
    }
}

void Fight_Buff::payCost()
{
    if (dicSpeValues.isAbsent())
        dicSpeValues = record();
    // A forced cost is taken even from a holder who has too little. Otherwise an unpaid cost ends
    // the buff, except one that lasts forever: it stays, with "生效" false, and tries again next
    // turn.
    const bool pays = costIsFouce || Role->value(costValueName) >= costValueNum;
    if (!pays && TypeLast != Buffs::TypeLast_forever) {
        Config::Log({ ID.toText() + "   buff消耗不足，提前结束" });
        return endF();
    }
    dicSpeValues.set("生效", pays);
    if (!pays)
        return;
    if (costValueName != "hp")
        return Role->change属性(costValueName, -costValueNum);
    // A cost in life is dealt as a hurt, after the holder's buffs have had their check. That check
    // can end this buff and clear Role, hence the test below.
    Role->checkBuffF(Buffs::BuffCheckType_被Buff攻击, record({ { "hp", costValueNum } }));
    if (Role)
        Role->beHurtF(costValueNum, 0);
}

void Fight_Buff::enterF()
{
    onScenceBuffEnterF(); // The fight steps those of scenes.
    if (Role)
        Role->fight->stage().onBuffFrame(*this);
}

// The end

void Fight_Buff::onRoleDeadF()
{
    // Only buffs that last forever outlive their holder's death.
    if (TypeLast != Buffs::TypeLast_forever)
        destroyF();
    else if (Role)
        onShowIconF();
}

void Fight_Buff::endF()
{
    // endF and destroyF call each other, and this flag stops the circle: the second call returns
    // at once. So either may be called first, and the values are given back once.
    if (std::exchange(end, true))
        return;
    const Ref<Fight_Buff> kept = this;
    if (haveChangedValues)
        onChangeValues("减少");
    if (Role && Role->fight)
        Role->fight->stage().onBuffEnd(*this);
    destroyF();
}

// If this is called before endF, endF runs a whole destroyF inside it. The outer pass then finds
// isBooming false and Role null, so `busy` isn't lowered twice.
void Fight_Buff::destroyF()
{
    const Ref<Fight_Buff> kept = this;
    endF();
    if (isBooming && !isScence && Role)
        --Role->busy;
    isBooming = false;
    destroy(pictures, mcBoom);
    // Cleared only now, because the steps above still need the holder.
    Role = fromRole = nullptr;
    retire();
}
