#include "engine/server/vmserver/simple_requests.h"

#include "device/device.h"
#include "engine/base/SaveLogic.h"
#include "engine/base/Util.h"
#include "engine/server/vmserver/VMServer.h"

#include <cmath>

REFLECT(Version, RequestHandler, getInstance);
REFLECT(Login, RequestHandler, getInstance);
REFLECT(SaveJson, RequestHandler, getInstance);
REFLECT(GetJson, RequestHandler, getInstance);
REFLECT(GetFollower, RequestHandler, getInstance);
REFLECT(GetSkillArr, RequestHandler, getInstance);
REFLECT(GetUserLevelInfo, RequestHandler, getInstance);

static double timestamp() { return std::floor(Device::current().now()); }

Value Login::parse(const Value& request, const Value&, const Function&)
{
    return record(
        { { "sid", "****-****-****" }, { "type", "result" }, { "id", request["id"] }, { "timestamp", timestamp() } });
}

static Text keyOf(const Value& request) { return "json_" + request["name"].toText(); }

Value SaveJson::parse(const Value& request, const Value&, const Function&)
{
    SaveLogic::getInstance()->saveObject(keyOf(request), request["data"]);
    return result(request);
}

Value GetJson::parse(const Value& request, const Value&, const Function&)
{
    return resultWith(request, SaveLogic::getInstance()->getObject(keyOf(request)));
}

Value GetSkillArr::parse(const Value& request, const Value& envelope, const Function& sendFun)
{
    const Value cs = later(request, envelope, sendFun);
    useTable("jinengbiao", cs, [=](const Value& skills) {
        const Value ofJob = skills[Util::getJobName(request["job"].integer())][0]["arr"];
        VMServer::sendToClient(
            record({ { "arr", ofJob.isAbsent() ? Value(nullptr) : ofJob }, { "timestame", timestamp() } }), cs);
    });
    return nullptr;
}

Value GetUserLevelInfo::parse(const Value& request, const Value& envelope, const Function& sendFun)
{
    const Value cs = later(request, envelope, sendFun);
    useTable("renwushujubiao", cs,
        [=](const Value& levels) { VMServer::sendToClient(levels[Util::getJobName(request["job"].integer())], cs); });
    return nullptr;
}
