// What heroes learn, and which of it they take into fights.

#include "object/class.h"
#include "object/serial.h"
#include "server/command.h"
#include "server/data.h"
#include "server/deeds.h"
#include "server/goods.h"
#include "server/roles.h"

#include <algorithm>

namespace {

struct Skill {
    explicit Skill(const Request& request)
        : role(Roles::find(request.player(), request["佣兵id"])),
          id(request["技能id"]),
          level(role["拥有技能"][id])
    {
        if (level.isAbsent())
            throw Refusal("该佣兵不会这个技能！");
    }
    Value row() const { return Data::table("SData_Skills")[id]; }

    const Value role, id, level;
};

const Command study(114, "学习", [](Request& request) {
    Player& player = request.player();
    const Skill skill(request);
    const Value rules = Data::table("SData_SkillStudy"), own = rules[skill.role["baseid"]];
    const int level = skill.level.integer();
    const auto* levels = skill.row()["升级"].as<List>(); // Entry 2 is what level 2 changes.
    if (level >= (levels ? levels->length() - 1 : 1) || level >= own["技能等级上限"].integer())
        throw Refusal("该技能已无法升级！");
    const Value cost = level == 0 ? rules["0级技能"][skill.id] : own["升级消耗"][level];
    if (cost.isAbsent())
        throw Refusal("该技能已无法升级！");
    Goods::use(player, cost["道具id"].integer(), cost["道具消耗"].integer());
    Goods::pay(player, "金币", cost["金币消耗"].number());
    const Value known = deepCopy(skill.role["拥有技能"]);
    known.set(skill.id, level + 1);
    Roles::change(player, skill.role, { { "拥有技能", known } });
    Deeds::tell(player, "学习");
});

void carry(Request& request, bool isWanted)
{
    const Skill skill(request);
    const Ref<List> carried = deepCopy(skill.role["装备技能"]).to<Ref<List>>();
    if (isWanted) {
        if (skill.level.number() < 1)
            throw Refusal("请先学习这个技能！");
        if (skill.row()["Type"] == "被动")
            throw Refusal("被动技能不需要携带！");
        if (const Value most = Data::rules("heroes")["携带技能上限"]; carried->length() >= most.number())
            throw Refusal("最多携带" + most.toText().string() + "个技能！");
        if (carried->indexOf(skill.id) < 0)
            carried->add(skill.id);
    } else {
        carried->remove(skill.id);
    }
    Roles::change(request.player(), skill.role, { { "装备技能", carried } });
}

const Command take(114, "装备", [](Request& request) { carry(request, true); });
const Command putAway(114, "卸下", [](Request& request) { carry(request, false); });

} // namespace
