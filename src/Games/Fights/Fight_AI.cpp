#include "Games/Fights/Fight_AI.h"

#include "Games/Fights/Fight.h"
#include "Games/Fights/fight_choice.h"
#include "Games/Fights/fight_words.h"
#include "Games/Models/records.h"
#include "StaticDatas/SData_AI.h"
#include "object/random.h"

REFLECT(Fight_AI, Object, onStartF, onSkip, choose, Role);

static constexpr int framesToThink = 5, framesToGo = 3;

void Fight_AI::construct(Fight_Role* role, const Value& rules)
{
    Role = role;
    role->AI = this;
    if (!rules[0].isAbsent())
        for (const auto& [index, id] : entriesOf(rules))
            if (const Value rule = SData_AI::entry(id); !rule.isAbsent()) // A missing one is logged, and left out.
                Arr_AIList.push_back(make<Fight_AI_ActionOne>(
                    rule["tar"].text(), rule["act"], rule["per"].integer(), rule["second"].text()));
    if (Arr_AIList.empty())
        Arr_AIList.push_back(make<Fight_AI_ActionOne>("顺序", "随机", 100, nullptr));
}

void Fight_AI::destroyF()
{
    Role = nullptr;
    Arr_AIList.clear();
    retire();
}

void Fight_AI::onStartF() { Role->fight->later(framesToThink, bind<&Fight_AI::decide>(this)); }

void Fight_AI::onSkip() { fight_choice::send(fight_choice::skip()); }

void Fight_AI::decide()
{
    if (Random::next() * 100 < Role->value(attr::逃跑概率))
        return Role->fight->later(framesToGo, whileAlive(this, [] { fight_choice::send(fight_choice::flee()); }));
    if (const Value choice = choose(); !choice.isAbsent())
        fight_choice::send(choice);
    else
        Role->fight->later(framesToGo, bind<&Fight_AI::onSkip>(this));
}

Value Fight_AI::choose()
{
    for (const Ref<Fight_AI_ActionOne>& rule : Arr_AIList)
        if (const Value choice = rule->onCheckF(this); !choice.isAbsent())
            return choice;
    return nullptr;
}
