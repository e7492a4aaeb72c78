// The buffs of a fighter: what asks them, who lays and ends them.

#include "Games/Fights/Fight.h"
#include "Games/Fights/Fight_Role.h"
#include "Games/Models/records.h"
#include "StaticDatas/SData_Buff.h"
#include "object/random.h"

void Fight_Role::checkBuffF(const Key& key, const Value& info)
{
    if (key != SData_Buff::BuffCheckType_getValues && tmpDicBuffEffect->size() > 0)
        tmpDicBuffEffect->clear();
    for (std::size_t index = 0; index < buffs.size(); ++index) { // A check may lay or drop some.
        const Made<Fight_Buff> buff = buffs[index];
        if (const Fight_Buff* known = compiled(buff); !known->end && !known->pause)
            buff.call<&Fight_Buff::checkF>(key, info);
    }
}

void Fight_Role::addBuff(const Made<Fight_Buff>& buff)
{
    buffs.push_back(existing(buff));
    onChangeBuffIconXY();
}

void Fight_Role::addLinkBuff(const Text& name, const Made<Fight_Buff>& buff)
{
    existing(buff);
    if (!dic_linkBuff->has(name))
        dic_linkBuff->set(name, list());
    dic_linkBuff->get(name).as<List>()->add(buff);
}

Made<Fight_Buff> Fight_Role::layBuff(const Value& id, Fight_Role* from, const Value& info)
{
    const Made<Fight_Buff> buff = SData_Buff::getBuffByID(id, this, from, info);
    Fight_Buff* laid = compiled(buff);
    if (!laid || !laid->Role)
        return nullptr;
    if (!buff.native()) // The buff that a script extends has joined the fighter; the script now answers for it.
        for (Made<Fight_Buff>& one : buffs)
            if (one.native() == laid)
                one = buff;
    if (laid->TypeLast == SData_Buff::TypeLast_linkFromBuff && from)
        from->addLinkBuff(laid->dicSpeValues["关联"].text(), buff);
    else if (laid->TypeLast == SData_Buff::TypeLast_linkSelfBuff)
        addLinkBuff(laid->dicSpeValues["关联"].text(), buff);
    return buff;
}

std::vector<Made<Fight_Buff>> Fight_Role::badBuffs() const
{
    std::vector<Made<Fight_Buff>> bad;
    for (const Made<Fight_Buff>& buff : buffs)
        if (compiled(buff)->isBad && !compiled(buff)->end)
            bad.push_back(buff);
    return bad;
}

std::vector<Made<Fight_Buff>> Fight_Role::badBuffsAround() const
{
    std::vector<Made<Fight_Buff>> bad = badBuffs();
    if (fight)
        for (const Made<Fight_Buff>& buff : fight->sceneBuffs())
            if (compiled(buff)->isBad && !compiled(buff)->end && compiled(buff)->Role == this)
                bad.push_back(buff);
    return bad;
}

void Fight_Role::dispel(int chance, const std::function<void(const Text&)>& onEnded)
{
    for (const Made<Fight_Buff>& buff : badBuffsAround()) {
        if (Random::next() * 100 >= chance)
            continue;
        const Text name = compiled(buff)->Name;
        buff.call<&Fight_Buff::endF>();
        chance = toInt32(chance * SData_Buff::get解除衰减());
        if (onEnded)
            onEnded(name);
    }
}

void Fight_Role::enterBuffF()
{
    for (std::size_t index = 0; index < buffs.size();) {
        const Made<Fight_Buff> buff = buffs[index];
        if (!compiled(buff)->end) {
            buff.call<&Fight_Buff::enterF>();
            ++index;
            continue;
        }
        buffs.erase(buffs.begin() + static_cast<std::ptrdiff_t>(index));
        const Text name = compiled(buff)->Name;
        const Value linked = dic_linkBuff->get(name);
        dic_linkBuff->remove(name);
        for (const auto& [place, one] : entriesOf(linked))
            one.call("endF", {});
    }
}
