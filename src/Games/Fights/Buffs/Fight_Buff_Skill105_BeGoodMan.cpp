#include "Games/Fights/Buffs/Fight_Buff_Skill105_BeGoodMan.h"

#include "Games/Fights/Fight_Role.h"
#include "Games/Fights/fight_words.h"
#include "StaticDatas/SData_Buff.h"

REFLECT(Fight_Buff_Skill105_BeGoodMan, Fight_Buff);

void Fight_Buff_Skill105_BeGoodMan::construct(Fight_Role* holder, const Value& row, Fight_Role* from, const Value& info)
{
    Fight_Buff::construct(holder, row, from, info);
    TypeEffect = SData_Buff::TypeEffect_valuesAdd;
}

void Fight_Buff_Skill105_BeGoodMan::checkF(const Key& key, const Value&)
{
    if (end || !Role)
        return;
    if (key == SData_Buff::BuffCheckType_被击前 || key == SData_Buff::BuffCheckType_Random)
        Role->tmpDicBuffEffect->set(mark::唯一, true);
    else if (key == SData_Buff::BuffCheckType_被击后)
        Role->tmpDicBuffEffect->set(mark::中断技能, true);
    else if (key == SData_Buff::BuffCheckType_BuffStart)
        onChangeValues("增加");
}
