#include "Games/Models/MaterialModel.h"

#include "StaticDatas/tables.h"

REFLECT(MaterialModel, Object, NetID, baseID, Name, Num, getURL, readonly(介绍));

void MaterialModel::construct(int id, int baseId, int count)
{
    NetID = id;
    baseID = baseId;
    Num = count;
    Name = SData_Material::getInstance()->Dic[baseID]["Name"].text();
}

Text MaterialModel::getURL() const { return "img_IconMat" + Value(baseID).toText(); }

Text MaterialModel::介绍() const { return SData_Material::getInstance()->Dic[baseID]["介绍"].text(); }

Text MaterialModel::toText() const
{
    return "MaterialModel：" + Name + "(nid=" + Value(NetID).toText() + ",baseid=" + Value(baseID).toText() + ")x"
        + Value(Num).toText();
}
