// What the mall offers: one record of its table.

#pragma once

#include "object/class.h"

class dataShopOne final : public Object {
public:
    void construct(const Value& row);
    bool isFitPlatform() const; // Whether this device may see it.
    Text limitText() const; // "每人2份，还剩1份"; null where nothing is limited.
    Ref<List> contents() const; // What a box or a card holds, as GameObjectModels.

    Value row; // The table's record, as the player sees it.
    int ID = 0;
    Text Name;
    Text platForm; // The kind of device that sees it; null for all.
    Text NameNet; // Its name for the platform that takes the payment.
    int payType = 0;
    Text priceType; // "金币", "钻石" or "人民币"
    int price = 0;
    int priceOrg = 0; // What it cost before; 0: the same.
    Text goodsType; // "钻石", "月卡", "礼包" or what GameObjectModel knows.
    int goodsBaseid = 0;
    int goodsNum = 0;
    bool canMultiBuy = false;
    Text limitStr;
    Text iconUrl;
    Value goodsValue; // What a box or a card holds.
    Value arrMcs; // Symbols of the marks that lie over its cell.
};

template <>
Class& classOf<dataShopOne>();
