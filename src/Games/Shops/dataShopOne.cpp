#include "Games/Shops/dataShopOne.h"

#include "Games/Models/GameObjectModel.h"
#include "Games/Models/PlayerMain.h"
#include "Games/Models/records.h"
#include "shell/Config.h"

REFLECT(dataShopOne, Object, isFitPlatform, ID, Name, platForm, NameNet, payType, priceType, price, priceOrg, goodsType,
    goodsBaseid, goodsNum, canMultiBuy, limitStr, iconUrl, goodsValue, arrMcs);

void dataShopOne::construct(const Value& tableRow)
{
    row = tableRow;
    take(ID, row["商品id"]);
    take(Name, row["名称"]);
    take(platForm, row["平台"]);
    take(NameNet, row["payStr"]);
    take(payType, row["充值类型"]);
    take(priceType, row["货币"]);
    take(price, row["价格"]);
    take(priceOrg, row["原价"]);
    take(goodsType, row["类型"]);
    take(goodsBaseid, row["baseid"]);
    take(goodsNum, row["数量"]);
    canMultiBuy = row["多选"] == true;
    take(limitStr, row["商品限量文字"]);
    take(iconUrl, row["图标"]);
    goodsValue = row["礼包"];
    arrMcs = row["附加元件"];
}

bool dataShopOne::isFitPlatform() const { return platForm.isEmpty() || platForm == Config::MainDevice; }

Text dataShopOne::limitText() const
{
    const Value limit = PlayerMain::getInstance()->Dic_商城["商城"][ID];
    if (limit.isAbsent() || limitStr.isEmpty())
        return nullptr;
    const int most = limit["限购数量"].integer(), left = most - limit["已购买"].integer();
    Text shown = "";
    for (int index = 0; index < limitStr.length(); ++index) {
        const Text letter = limitStr.charAt(index);
        shown += letter == "a" ? Value(most).toText() : letter == "b" ? Value(left).toText() : letter;
    }
    return shown;
}

Ref<List> dataShopOne::contents() const
{
    const Ref<List> all = list();
    for (const auto& [index, info] : entriesOf(goodsValue))
        all->add(make<GameObjectModel>(info));
    return all;
}
