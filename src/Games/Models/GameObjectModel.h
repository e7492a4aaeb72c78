// Goods: what a reward, a price, an offer or the attachment of a mail consists of.

#pragma once

#include "Games/Models/ArmorModel.h"
#include "Games/Models/ItemModel.h"
#include "Games/Models/MaterialModel.h"
#include "Games/Models/WeaponModel.h"

class GameObjectModel final : public Object {
public:
    // {"类型", "数量", "baseid", "品质", "等级", "属性" of equipment, "图标"}; with nothing, whoever makes it fills it
    // in.
    void construct(const Value& info = nullptr);

    Text Type; // "武器", "防具", "道具", "素材", "随机武器", "随机防具", or a word such as "金币"
    int Num = 0;
    int baseID = 0; // The id in its type's table; for random equipment the quality.
    Ref<WeaponModel> wea; // What it stands for is this or one of the next three, by its type.
    Ref<ArmorModel> arm;
    Ref<ItemModel> item;
    Ref<MaterialModel> mat;
    int tmpRank = 0;
    int tmpLv = 0;

    Text Name() const; // "金币x100"
    int rank() const;
    int lv() const;
    Text 介绍() const;
    Text getURL() const; // The icon's symbol; null where there is none.
    Text toText() const override;

private:
    Ref<EquipmentModel> piece() const;

    Text m_icon;
};

template <>
Class& classOf<GameObjectModel>();
