#include "Games/Shops/shopOne.h"

#include "Games/Models/GameObjectModel.h"
#include "Games/Models/PlayerMain.h"
#include "Games/Models/records.h"
#include "Games/Models/views/things/IconModel.h"
#include "Games/Shops/ItemShop_GoodsOnePrice.h"
#include "Games/Shops/dataShopOne.h"
#include "assets/MySourceManager.h"

REFLECT(shopOne, GamePanel, refresh, Data);

void shopOne::construct(const Ref<SwfSprite>& sprite, const Ref<dataShopOne>& goods)
{
    Data = goods;
    data = goods; // Scripts look for the goods under this name.
    takePlace(sprite);
    controls->setText("tx_name", goods->Name);
    const Value thing = record({ { "类型", goods->goodsType }, { "数量", goods->goodsNum },
        { "baseid", goods->goodsBaseid }, { "图标", goods->iconUrl } });
    own(make<IconModel>(make<GameObjectModel>(thing), view->getSprite("_icon"), "SWF_ShopView"));
    ItemShop_GoodsOnePrice::showBoth(
        *view, goods->priceType, goods->price, goods->priceOrg > 0 ? Value(goods->priceOrg) : Value());
    const auto lay = [this](const Text& symbol) {
        const Ref<DisplayObject> mark = MySourceManager::getInstance()->getObjFromSwf("SWF_ShopView", symbol);
        return mark ? view->addChild(mark) : nullptr;
    };
    for (const auto& [index, symbol] : entriesOf(goods->arrMcs))
        lay(symbol.text());
    if (goods->goodsType == "钻石")
        m_double = lay("spr_首充双倍");
    refresh();
}

void shopOne::refresh()
{
    controls->setText("tx_限购", Data->limitText());
    if (m_double)
        m_double->visible(PlayerMain::getInstance()->Dic_商城["首充"][Data->ID] == true);
}
