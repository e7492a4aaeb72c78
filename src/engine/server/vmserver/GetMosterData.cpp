#include "engine/server/vmserver/GetMosterData.h"

#include "engine/server/vmserver/GetFightJsonLogic.h"
#include "engine/server/vmserver/GetFightPropLogic.h"
#include "engine/server/vmserver/VMServer.h"

REFLECT(GetMosterData, RequestHandler, getInstance);

Value GetMosterData::parse(const Value& request, const Value& envelope, const Function& sendFun)
{
    const Ref<List> all = list();
    for (const Value& group : request["mosters"].to<Ref<List>>()->items)
        for (const Value& entry : group["arr"].to<Ref<List>>()->items)
            all->add(entry);
    all->reverse();
    const Value cs = later(request, envelope, sendFun);
    useTable("guaiwuNPCbiao", cs, [=](const Value& monsters) {
        const Ref<List> drops = list();
        for (int index = all->length(); index-- > 0;)
            GetFightJsonLogic::getInstance()->fill(all->at(index), monsters, drops);
        if (drops->length() == 0)
            return VMServer::sendToClient(list(), cs);
        GetFightPropLogic::getInstance()->parse(record({ { "propArr", drops } }), [=](const Value&) {
            for (const Value& entry : all->items)
                if (auto* moster = entry.as<Map>())
                    moster->remove("data");
            VMServer::sendToClient(all, cs);
        });
    });
    return nullptr;
}
