#include "StaticDatas/SData_CreatGem.h"

REFLECT(SData_CreatGem, Object, getInstance, entry, Dic, getTypeByBaseID);

Text SData_CreatGem::getTypeByBaseID(int bid) const
{
    const Value kinds = Dic["可镶嵌"];
    if (const auto* map = kinds.as<Map>())
        for (const auto& [kind, gems] : *map)
            if (const auto* list = gems.as<List>(); list && list->indexOf(bid) >= 0)
                return kind.toText();
    return nullptr;
}
