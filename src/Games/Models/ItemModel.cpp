#include "Games/Models/ItemModel.h"

#include "Games/Models/records.h"
#include "StaticDatas/tables.h"

REFLECT(ItemModel, Object, NetID, baseID, Name, Num, Type, dicValues, strMessage, nextid, lv, priceSold, getURL,
    readonly(介绍));

void ItemModel::construct(int id, int baseId, int count)
{
    NetID = id;
    baseID = baseId;
    Num = count;
    const Value row = SData_Item::getInstance()->Dic[baseID];
    take(Name, row["名称"]);
    take(Type, row["类型"]);
    take(dicValues, row["效果"]);
    take(strMessage, row["介绍"]);
    take(nextid, row["next"]);
    take(lv, row["等级"]);
    take(priceSold, row["售价"]);
    take(m_icon, row["图标"]);
}

Text ItemModel::getURL() const { return m_icon ? m_icon : "img_Mic_" + Value(baseID).toText(); }

Text ItemModel::介绍() const { return SData_Item::getInstance()->Dic[baseID]["介绍"].text(); }

Text ItemModel::toText() const
{
    return "ItemModel：" + Name + "(nid=" + Value(NetID).toText() + ",baseid=" + Value(baseID).toText() + ")x"
        + Value(Num).toText();
}
