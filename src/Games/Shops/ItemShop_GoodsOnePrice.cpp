#include "Games/Shops/ItemShop_GoodsOnePrice.h"

#include "Games/Shops/payment.h"
#include "display/text/text_field.h"

REFLECT(ItemShop_GoodsOnePrice, Object, setPrice);

void ItemShop_GoodsOnePrice::construct(const Ref<SwfSprite>& sprite)
{
    m_sprite = sprite;
    show(sprite, nullptr, 0);
}

void ItemShop_GoodsOnePrice::destroyF()
{
    m_sprite = nullptr;
    retire();
}

void ItemShop_GoodsOnePrice::show(const Ref<SwfSprite>& sprite, const Text& currency, const Value& price)
{
    if (!sprite)
        return;
    sprite->visible(static_cast<bool>(currency));
    showCurrency(sprite, currency);
    if (const Ref<TextField> text = sprite->getTextField("tx_price"))
        text->text(price.toText());
}

void ItemShop_GoodsOnePrice::showBoth(
    const SwfSprite& cell, const Text& currency, const Value& price, const Value& former)
{
    const bool isReduced = !former.isAbsent();
    const Ref<SwfSprite> first = cell.getSprite("_price1");
    show(first, currency, isReduced ? former : price);
    show(cell.getSprite("_price2"), isReduced ? currency : Text(), price);
    if (first)
        first->alpha(isReduced ? 0.5 : 1);
}
