#include "Games/Fights/FightStage.h"

#include "Games/Fights/Fight.h"
#include "Games/Fights/Fight_AI.h"
#include "shell/MainManager.h"

FightStage FightStage::dark;

void FightStage::choose(Fight_Role& hero)
{
    const Ref<Fight_AI> adviser = make<Fight_AI>(&hero);
    hero.AI = nullptr; // He stays the player's.
    Value choice = adviser->choose();
    if (choice.isAbsent())
        choice = record({ { "跳过", true } });
    adviser->destroyF();
    hero.fight->later(0, [choice] { MainManager::getInstence()->MEM->dispatchF("Fight_选择技能", choice); });
}
