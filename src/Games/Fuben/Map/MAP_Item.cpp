#include "Games/Fuben/Map/MAP_Item.h"

#include "Games/Fuben/Map/MAP_CompOne.h"
#include "Games/Fuben/Map/MAP_Square.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(MAP_Item, MAP_Tile, isBlocked, renderIndex, map, comp);

MAP_Item::MAP_Item() = default;
MAP_Item::~MAP_Item() = default;

void MAP_Item::dispose()
{
    destroy(comp);
    map = nullptr;
    MAP_Tile::dispose();
}

bool MAP_Item::isBlocked() const { return getValue("阻挡") == Value(true) && getValue("隐藏") != Value(true); }

void MAP_Item::addComponent(const Value& info)
{
    destroy(comp);
    comp = MAP_CompOne::getOneByInfo(info, this);
}
