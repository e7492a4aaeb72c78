#include "Games/Fights/Buffs/Fight_Buff_Skill1005_Crazy.h"

#include "Games/Fights/Fight_Role.h"
#include "Games/Fights/fight_words.h"

REFLECT(Fight_Buff_Skill1005_Crazy, Fight_Buff);

void Fight_Buff_Skill1005_Crazy::construct(Fight_Role* holder, const Value& row) { Fight_Buff::construct(holder, row); }

void Fight_Buff_Skill1005_Crazy::onChangeValues(const Text& kind)
{
    if (kind != "增加" || !Role || dicSpeValues.isAbsent())
        return Fight_Buff::onChangeValues(kind);
    const double defence = Role->value(attr::物防);
    const int gain = toInt32(dicSpeValues["攻击增加"].integer() * defence * 0.01);
    const int loss = toInt32(defence * dicSpeValues["防御损失"].integer() * 0.01);
    if (!haveChangedValues)
        haveChangedValues = record();
    for (const auto& [name, amount] : { std::pair(attr::物防, -loss), std::pair(attr::物攻, gain) }) {
        Role->change属性(name, amount);
        haveChangedValues->set(name.text(), orZero(haveChangedValues->get(name)) + amount);
    }
}
