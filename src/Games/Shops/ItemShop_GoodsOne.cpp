#include "Games/Shops/ItemShop_GoodsOne.h"

#include "Games/Models/GameObjectModel.h"
#include "Games/Models/views/things/IconModel.h"
#include "Games/Shops/ItemShop_GoodsOnePrice.h"
#include "StaticDatas/SData_Armor.h"
#include "StaticDatas/SData_Weapon.h"

REFLECT(ItemShop_GoodsOne, GamePanel, setInfo, Obj, ID, Price, PriceType, Num);

void ItemShop_GoodsOne::construct(const Ref<SwfSprite>& sprite, const Function& fun)
{
    Fun = fun;
    takePlace(sprite);
    m_icon = own(make<IconModel>(nullptr, view->getSprite("_icon"), nullptr, true, false));
}

static Ref<Object> goodsOf(const Value& info)
{
    const Text type = info["类型"].text();
    const int id = info["baseid"].integer(), quality = info["品质"].integer(), count = info["数量"].integer();
    if (type == "武器" || type == "防具") {
        const Ref<Object> piece = type == "武器" ? SData_Weapon::creatBaseWeaponModel(id, quality)
                                                 : SData_Armor::creatBaseArmor(id, quality);
        if (auto* equipment = dynamic_cast<EquipmentModel*>(piece.get()); equipment && !info["附加属性"].isAbsent())
            equipment->setInfo(info);
        return piece;
    }
    if (type == "道具")
        return make<ItemModel>(0, id, count);
    if (type == "素材")
        return make<MaterialModel>(0, id, count);
    return make<GameObjectModel>(record({ { "类型", type }, { "baseid", id }, { "数量", count } }));
}

void ItemShop_GoodsOne::setInfo(const Value& info)
{
    visible(!info.isAbsent());
    if (info.isAbsent())
        return;
    PriceType = info["货币"].text();
    Price = info["单价"].integer();
    Num = info["数量"].integer();
    Obj = goodsOf(info);
    m_icon->initF(Obj);
    controls->setText("tx_name", Value(Obj)["Name"]);
    controls->setText("tx_num", Num);
    alpha(Num > 0 ? 1 : 0.5); // Sold-out goods are pale.
    ItemShop_GoodsOnePrice::showBoth(*view, PriceType, Price, info["原价"]);
}

void ItemShop_GoodsOne::onButton(const Text&)
{
    if (const Function fun = Fun; fun && Num > 0)
        fun(this);
}
