/*
 * Turns a blow into a lasting loss of life. checkCanCreat works out the loss while the base class
 * lays the buff and stores it as a negative amount in dic_values; getSaveDic returns it under
 * "hp", the same key from which a later laying takes it unchanged.
 */
#include "Games/Fights/Buffs/Fight_Buff_Blood.h"

#include "Games/Fights/Fight_Role.h"
#include "Games/Fights/fight_words.h"
#include "StaticDatas/SData_Buff.h"

REFLECT(Fight_Buff_Blood, Fight_Buff, getSaveDic);

void Fight_Buff_Blood::construct(Fight_Role* holder, const Value& row, Fight_Role* from, const Value& info)
{
    Fight_Buff::construct(holder, row, from, info);
    // These replace what the row said, but only after the base call, so the laying itself still
    // went by the row.
    TypeCheckTime = SData_Buff::BuffCheckType_ActionStart;
    TypeEffect = SData_Buff::TypeEffect_valuesAdd;
}

bool Fight_Buff_Blood::checkCanCreat(const Value& info)
{
    if (!Fight_Buff::checkCanCreat(info) || (info["hp"].isAbsent() && info["伤害"].isAbsent()))
        return false;
    Role->checkBuffF(SData_Buff::BuffCheckType_blood);
    if (!info["hp"].isAbsent()) { // The loss is brought along from the last fight.
        m_loss = info["hp"].integer();
    } else {
        // A hurt of 200 with "比例" 15 gives 30, and a 流血加成 of 20 makes it 36.
        m_loss = toInt32(info["伤害"].number() * dicSpeValues["比例"].number() * 0.01);
        if (const int more = Role->value(attr::流血加成); more > 0)
            m_loss += toInt32(m_loss * static_cast<double>(more) * 0.01);
        if (m_loss < 0)
            return false;
        // A small wound that rounds down to 0 still costs 1.
        m_loss = std::max(m_loss, 1);
    }
    dic_values->set("hp消耗", -m_loss);
    return true;
}

Value Fight_Buff_Blood::getSaveDic() const
{
    return record({ { "ID", ID }, { "time", lastRounds }, { "hp", m_loss }, { "name", Name } });
}
