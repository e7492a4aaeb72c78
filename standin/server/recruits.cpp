#include "server/recruits.h"

#include "object/class.h"
#include "server/command.h"
#include "server/data.h"
#include "server/deeds.h"
#include "server/roles.h"
#include "server/traits.h"

#include <algorithm>

static Value freeName(const Player& player, std::mt19937& random, const Value& names)
{
    std::vector<Value> free;
    for (const Value& name : *names.to<Ref<List>>()) {
        bool isTaken = false;
        for (const auto& [id, role] : *player["佣兵"].to<Ref<Map>>())
            isTaken |= role["昵称"] == name;
        if (!isTaken)
            free.push_back(name);
    }
    const Ref<List> all = names.to<Ref<List>>();
    return free.empty() ? all->at(static_cast<int>(random() % all->items.size())) : free[random() % free.size()];
}

int Recruits::join(Player& player, std::mt19937& random, int baseid)
{
    const Value rules = Data::rules("heroes");
    if (player["佣兵"].to<Ref<Map>>()->size() >= rules["佣兵人数上限"].number())
        throw Refusal("酒馆已经住满了，请先让几位佣兵离开！");
    const int id = Roles::nextID(player);
    const int level = std::max(1, Roles::main(player)["等级"].integer() - rules["新佣兵低于主角等级"].integer());
    const Ref<Map> role = Roles::make(id, baseid, level);
    role->set("昵称", freeName(player, random, rules["职业"][baseid / 10]["昵称"]));
    role->get("特质")["正面"].set(Traits::draw(role, random, "正面", 1), record({ { "之前", 0 } }));
    if (random() % 100 < 40)
        role->get("特质")["负面"].set(Traits::draw(role, random, "负面", 1), record({ { "之前", 0 } }));
    Roles::refresh(*role);
    player.change("修改佣兵", record({ { id, role } }));
    Deeds::tell(player, "招募");
    return id;
}

int Recruits::drawKind(std::mt19937& random, const Value& weights)
{
    double all = 0;
    for (const auto& [quality, weight] : *weights.to<Ref<Map>>())
        all += weight.number();
    double drawn = random() % static_cast<unsigned>(all);
    int quality = 1;
    for (const auto& [one, weight] : *weights.to<Ref<Map>>()) {
        quality = one.integer();
        if ((drawn -= weight.number()) < 0)
            break;
    }
    std::vector<int> jobs;
    for (const auto& [job, row] : *Data::rules("heroes")["职业"].to<Ref<Map>>())
        if (job.integer() != Roles::mainRole / 10)
            jobs.push_back(job.integer());
    return jobs[random() % jobs.size()] * 10 + quality;
}
