#include "Games/Models/GameObjectModel.h"

#include "Games/Models/records.h"

REFLECT(GameObjectModel, Object, Type, Num, baseID, wea, arm, item, mat, tmpRank, tmpLv, readonly(Name), readonly(rank),
    readonly(lv), readonly(介绍), getURL);

void GameObjectModel::construct(const Value& info)
{
    if (info.isAbsent())
        return;
    Type = info["类型"].text();
    if (Type == "武器") {
        Num = 1;
        wea = make<WeaponModel>(0);
        wea->setInfo(info["属性"]);
    } else if (Type == "防具") {
        Num = 1;
        arm = make<ArmorModel>(0);
        arm->setInfo(info["属性"]);
    } else if (Type == "随机武器" || Type == "随机防具") {
        baseID = info["品质"].integer();
    } else {
        Num = info["数量"].integer();
        baseID = info["baseid"].integer();
        if (Type == "道具") {
            take(tmpLv, info["等级"]);
            item = make<ItemModel>(0, baseID, Num);
        } else if (Type == "素材") {
            mat = make<MaterialModel>(0, baseID, Num);
        } else {
            take(tmpRank, info["品质"]);
        }
    }
    take(m_icon, info["图标"]);
}

Ref<EquipmentModel> GameObjectModel::piece() const { return wea ? Ref<EquipmentModel>(wea) : arm; }

Text GameObjectModel::Name() const
{
    if (const Ref<EquipmentModel> equipment = piece())
        return equipment->Name;
    return item ? item->Name : mat ? mat->Name : Type + "x" + Value(Num).toText();
}

int GameObjectModel::rank() const
{
    if (const Ref<EquipmentModel> equipment = piece())
        return equipment->rank;
    return Type == "随机武器" || Type == "随机防具" ? baseID : tmpRank;
}

int GameObjectModel::lv() const { return piece() ? piece()->lv : tmpLv; }

Text GameObjectModel::介绍() const
{
    if (const Ref<EquipmentModel> equipment = piece())
        return equipment->getBaseValueString();
    return item ? item->介绍() : mat ? mat->介绍() : Type;
}

Text GameObjectModel::getURL() const
{
    if (m_icon)
        return m_icon;
    if (const Ref<EquipmentModel> equipment = piece())
        return equipment->getURL();
    if (item || mat)
        return item ? item->getURL() : mat->getURL();
    const std::pair<const char*, Text> icons[] = { { "随机武器", "img_IconRadomW" + Value(baseID).toText() },
        { "随机防具", "img_IconRadomA" + Value(baseID).toText() }, { "金币", "spr_Icon金币" },
        { "钻石", "spr_Icon钻石" }, { "角色碎片", "img_碎片_" + Value(baseID).toText() } };
    const auto icon = std::ranges::find(icons, Type, [](const auto& entry) { return Text(entry.first); });
    return icon == std::end(icons) ? Text() : icon->second;
}

Text GameObjectModel::toText() const { return Type + ":" + Value(baseID).toText() + " x" + Value(Num).toText(); }
