#include "Games/Fuben/Fuben_UI_FuhuoWin.h"

#include "Games/Models/RoleModel.h"
#include "StaticDatas/tables.h"
#include "assets/MySourceManager.h"
#include "net/CMD/commands.h"
#include "ui/MyView/LayerGpuManager.h"
#include "ui/Tools/AlertWindow.h"

REFLECT(Fuben_UI_FuhuoWin, GameWindow, foodFor);

void Fuben_UI_FuhuoWin::construct(const Function& fun, const Ref<RoleModel>& hero)
{
    Fun = fun;
    m_hero = hero->NetID;
    LayerGpuManager::instance->LayerTop->addChild(this);
    const Ref<Swf> swf = MySourceManager::getInstance()->getSwf("SWF_Fuben");
    m_isPlain = !swf || !swf->hasSprite("spr_复活弹窗");
    if (m_isPlain)
        askPlainly(*hero);
    else
        open("SWF_Fuben", "spr_复活弹窗");
}

int Fuben_UI_FuhuoWin::foodFor(double mostHp, double share, double hpOfOne)
{
    return hpOfOne > 0 ? static_cast<int>(std::ceil(mostHp * share / hpOfOne)) : 0;
}

void Fuben_UI_FuhuoWin::askPlainly(const RoleModel& hero)
{
    const Value settings = SData_Other::getInstance()->Dic;
    const Value food = SData_Item::entry(settings["复活道具id"]);
    const int count = foodFor(const_cast<RoleModel&>(hero).getMaxHP(), settings["佣兵复活食物消耗比例"].number(),
        food["效果"]["hp"].number());
    const Function answer = bind<&Fuben_UI_FuhuoWin::onButton>(this);
    AlertWindow::showF("是否复活该角色?\n需要消耗[" + food["名称"].toText() + "]x" + Value(count).toText(), nullptr, answer,
        "btn_ok", true, answer, "btn_exit");
}

void Fuben_UI_FuhuoWin::onButton(const Text& name)
{
    if (name == "btn_exit")
        return leave(false);
    const Function onRefused = whileAlive(this, [this] {
        if (m_isPlain) // Nothing is left to press.
            leave(false);
    });
    ask<CMD106>({ { "操作", "复活佣兵" }, { "佣兵id", m_hero } }, whileAlive(this, [this] { leave(true); }), onRefused);
}
