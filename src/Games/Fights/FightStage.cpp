#include "Games/Fights/FightStage.h"

#include "Games/Fights/Fight.h"
#include "Games/Fights/Fight_AI.h"
#include "Games/Fights/fight_choice.h"

FightStage FightStage::dark;

void FightStage::choose(Fight_Role& hero)
{
    const Ref<Fight_AI> adviser = make<Fight_AI>(&hero);
    hero.AI = nullptr; // The hero stays the player's.
    Value choice = adviser->choose();
    if (choice.isAbsent())
        choice = fight_choice::skip();
    adviser->destroyF();
    hero.fight->later(0, [choice] { fight_choice::send(choice); });
}
