#include "Games/Fuben/Windows/Fuben_UI_FuhuoWin.h"

#include "Games/Models/PlayerMain.h"
#include "StaticDatas/tables.h"
#include "assets/MySourceManager.h"
#include "net/CMD/commands.h"
#include "ui/MyView/LayerGpuManager.h"
#include "ui/Tools/AlertWindow.h"
#include "ui/Tools/isAsSeen.h"

REFLECT(Fuben_UI_FuhuoWin, GameWindow, foodFor);

void Fuben_UI_FuhuoWin::construct(const Function& fun, const Ref<RoleModel>& hero)
{
    Fun = fun;
    m_hero = hero;
    m_price = price();
    LayerGpuManager::instance->LayerTop->addChild(this);
    const Ref<Swf> swf = MySourceManager::getInstance()->getSwf("SWF_Fuben");
    m_isPlain = !swf || !swf->hasSprite("spr_复活弹窗");
    if (!m_isPlain)
        return open("SWF_Fuben", "spr_复活弹窗");
    const Function answer = bind<&Fuben_UI_FuhuoWin::onButton>(this);
    AlertWindow::showF("是否复活该角色?\n" + m_price, nullptr, answer, "btn_ok", true, answer, "btn_exit");
}

void Fuben_UI_FuhuoWin::onOpen()
{
    const int food = SData_Other::getInstance()->Dic["复活道具id"].integer();
    controls->setText("tx_price", m_price);
    controls->setText("tx_now", "当前数量：" + Value(PlayerMain::getInstance()->getItemNumByBaseID(food)).toText());
}

int Fuben_UI_FuhuoWin::foodFor(double mostHp, double share, double hpOfOne)
{
    return hpOfOne > 0 ? static_cast<int>(std::ceil(mostHp * share / hpOfOne)) : 0;
}

Text Fuben_UI_FuhuoWin::price() const
{
    const Value settings = SData_Other::getInstance()->Dic;
    const Value food = SData_Item::entry(settings["复活道具id"]);
    const int count
        = foodFor(m_hero->getMaxHP(), settings["佣兵复活食物消耗比例"].number(), food["效果"]["hp"].number());
    return "需要消耗[" + food["名称"].toText() + "]x" + Value(count).toText();
}

void Fuben_UI_FuhuoWin::onButton(const Text& name)
{
    if (name == "btn_exit" || !isAsSeen(m_price, price(), "价格"))
        return leave(false);
    const Function onRefused = whileAlive(this, [this] {
        if (m_isPlain) // Nothing is left to press.
            leave(false);
    });
    ask<CMD106>(
        { { "操作", "复活佣兵" }, { "佣兵id", m_hero->NetID } }, whileAlive(this, [this] { leave(true); }), onRefused);
}
