/*
 * Turns fighters into plain records and posts a finished record to the server as JSON, together
 * with the player's ID and the device.
 */
#include "Games/Fights/fight_log.h"

#include "Games/Fights/Fight_Role.h"
#include "Games/Models/PlayerMain.h"
#include "Games/Models/records.h"
#include "StaticDatas/SData_IP.h"
#include "net/Net_HttpRequest.h"
#include "object/json.h"
#include "object/serial.h"
#include "shell/Config.h"

Value fight_log::sectionOf(const Fight_Role& role)
{
    const Ref<Map> values = record();
    // Values are copied deeply, so that the record keeps this moment while the fight goes on
    // changing the fighter. His "hp" goes out under another key.
    for (const auto& [name, value] : *role.Dic属性)
        values->set(name == "hp" ? Value("hp当前") : name, deepCopy(value));
    const Ref<List> buffs = list();
    for (const Made<Fight_Buff>& buff : role.buffs)
        buffs->add(compiled(buff)->ID);
    return record({ { "bid", role.RoleID }, { "name", role.rm ? role.rm->Name : role.Name },
        { "等级", role.rm ? role.rm->Lv : 1 }, { "属性", values }, { "buff", buffs } });
}

Value fight_log::nameOf(const Fight_Role& role) { return record({ { "bid", role.RoleID }, { "name", role.Name } }); }

// An absent record means that there is nothing to report. Without a player the ID goes out as -1.
void fight_log::send(const Value& record)
{
    if (record.isAbsent())
        return;
    const Ref<PlayerMain> player = PlayerMain::instance;
    make<Net_HttpRequest>(SData_IP::getInstance()->getHttpAddress() + "/FightData?",
        "message=" + writeJson(record) + "\n玩家ID=" + numberToString(player ? player->ID : -1) + "，平台"
            + Config::MainDevice.string(),
        nullptr, true);
}
