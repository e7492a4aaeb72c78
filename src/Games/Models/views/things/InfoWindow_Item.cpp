#include "Games/Models/views/things/InfoWindow_Item.h"

#include "Games/Models/RoleModel.h"
#include "Games/Models/views/things/IconModel.h"
#include "assets/MySourceManager.h"
#include "net/CMD/commands.h"

REFLECT(InfoWindow_Item, InfoWindow);

void InfoWindow_Item::construct(const Value& thing, const Function& fun, int offer, const Ref<RoleModel>& hero)
{
    m_isForUse = offer != Nothing;
    m_hero = hero;
    show(thing, fun, "spr_道具介绍");
}

void InfoWindow_Item::onOpen()
{
    InfoWindow::onOpen();
    own(make<IconModel>(tar.object(), view->getSprite("_icon")));
    controls->setText("tx_name", tar["Name"]);
    wrapText("tx_介绍");
    controls->setText("tx_介绍", tar["介绍"]);
    if (controls->MBC)
        controls->MBC->onVisible("btn_使用", m_isForUse && tar["Type"] != "宝石");
    constexpr int roastMeat = 401, experiencePotion = 303;
    if (m_isForUse && m_hero && tar["baseID"] == roastMeat)
        offerAll("spr_一键吃满");
    else if (m_isForUse && m_hero && tar["baseID"] == experiencePotion)
        offerAll("spr_一键升满");
}

void InfoWindow_Item::offerAll(const Text& symbol)
{
    const Ref<SwfSprite> panel = MySourceManager::getInstance()->getSprFromSwf("SWF_Default", symbol);
    if (!panel)
        return;
    view->addChild(panel);
    m_all = own(make<MyViewAllCompsController>(panel));
    m_all->setText("tx_数量", "");
    m_all->Fun_mbc_click = whileAlive(this, [this] {
        if (const Function fun = Fun)
            fun(multiNum);
    });
    keepTouches(m_all);
    const Ref<CMD134> request = make<CMD134>();
    request->writeValue_Dic("道具id", tar["NetID"]);
    request->writeValue_Dic("佣兵id", m_hero->NetID);
    request->funAddListener(bind<&InfoWindow_Item::onCount>(this), true);
    request->sendF(false);
}

void InfoWindow_Item::onCount(const Value& reply)
{
    if (reply["结果"])
        multiNum = reply["数量"].integer();
    m_all->setText("tx_数量", Value(multiNum).toText() + "/" + tar["Num"].toText());
}
