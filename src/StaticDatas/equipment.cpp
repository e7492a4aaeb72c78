#include "StaticDatas/equipment.h"

#include "object/class.h"
#include "object/serial.h"
#include "shell/Tool_Function.h"

Ref<Object> createEquipment(const char* model, const Value& row, int bid, int rank)
{
    const Ref<Object> object = Tool_Function::onNewClass_NoVer(model, list({ 0 }));
    const Value piece = object;
    piece.set("rank", rank);
    if (!row.as<Map>())
        return object;
    row.set("baseid", bid);
    const Value info = deepCopy(row);
    info.set("基础属性", row["属性"][rank]);
    piece.call("setInfo", { info });
    return object;
}
