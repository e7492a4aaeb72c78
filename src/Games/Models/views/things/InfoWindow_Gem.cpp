#include "Games/Models/views/things/InfoWindow_Gem.h"

#include "Games/Models/equipment_texts.h"
#include "Games/Models/views/things/IconModel.h"

REFLECT(InfoWindow_Gem, InfoWindow);

void InfoWindow_Gem::construct(const Value& gem, const Function& fun, int offer)
{
    m_offer = offer;
    show(gem, fun, "spr_宝石介绍");
}

void InfoWindow_Gem::onOpen()
{
    InfoWindow::onOpen();
    own(make<IconModel>(tar.object(), view->getSprite("_icon")));
    controls->setText("tx_name", tar["Name"]);
    wrapText("tx_介绍");
    controls->setText("tx_介绍", gemTextOf(tar["dicValues"]));
    if (!controls->MBC)
        return;
    const bool isGem = tar["Type"] == "宝石";
    controls->MBC->onVisible("btn_装备", isGem && m_offer == PutIn);
    controls->MBC->onVisible("btn_卸下", isGem && m_offer == TakeOut);
}

void InfoWindow_Gem::onButton(const Text& name)
{
    InfoWindow::onButton(name);
    if (!isRetired())
        leave(nullptr);
}
