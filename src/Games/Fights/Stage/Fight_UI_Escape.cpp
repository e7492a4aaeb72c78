#include "Games/Fights/Stage/Fight_UI_Escape.h"

#include "Games/Fights/Fight_Role.h"
#include "Games/Fights/fight_words.h"
#include "Games/Models/PlayerMain.h"
#include "StaticDatas/SData_Default.h"
#include "net/CMD/commands.h"
#include "object/random.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/MyView/LayerGpuManager.h"

REFLECT(Fight_UI_Escape, GameWindow, chanceOf);

int Fight_UI_Escape::chanceOf(const Ref<Map>& fighters)
{
    int chance = 0;
    for (const auto& [id, one] : *fighters)
        if (auto* fighter = one.as<Fight_Role>(); fighter && fighter->camp == 1 && !fighter->isDead)
            chance += fighter->value(attr::逃跑概率);
    return chance;
}

void Fight_UI_Escape::construct(const Function& fun, const Ref<Map>& fighters)
{
    Fun = fun;
    per = chanceOf(fighters);
    m_item = PlayerMain::getInstance()->getItemByBaseID(SData_Default::getInstance()->Dic["逃跑道具"].integer());
    LayerGpuManager::instance->LayerTop->addChild(this);
    open("SWF_FightView", "spr_V逃跑");
}

void Fight_UI_Escape::onOpen()
{
    m_mark = view->getChildByName("_on");
    if (m_mark)
        m_mark->visible(false);
    controls->setNum("num_item", "(" + numberToString(m_item ? m_item->Num : 0) + ")");
    showChance();
}

void Fight_UI_Escape::showChance() { controls->setNum("num_per", numberToString(useItem ? 100 : per) + "%"); }

void Fight_UI_Escape::onButton(const Text& name)
{
    if (name == "btn_exit") {
        leave(Stayed);
    } else if (name == "btn_item" && m_item) {
        useItem = !useItem;
        if (m_mark)
            m_mark->visible(useItem);
        showChance();
    } else if (name == "btn_ok" && useItem) {
        ask<CMD106>({ { "操作", "使用道具" }, { "mid", m_item->NetID }, { "战斗中", true } },
            whileAlive(this, [this] { leave(Escaped); }));
    } else if (name == "btn_ok") {
        leave(Random::next() * 100 < per ? Escaped : Failed);
    }
}
