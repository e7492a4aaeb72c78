#include "server/roles.h"

#include "object/class.h"
#include "object/serial.h"
#include "server/command.h"
#include "server/data.h"
#include "server/equipment.h"
#include "server/formation.h"
#include "server/letters.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace {

Value jobOf(const Value& role) { return Data::rules("heroes")["职业"][role["baseid"].integer() / 10]; }

// Adds up what raises one value, as the client does: numbers first, then all percentages together.
class Sum {
public:
    explicit Sum(const char* name) : m_name(name) { }
    void add(const Value& values)
    {
        const Value value = values[m_name];
        if (!value.isText())
            m_number += value.isAbsent() ? 0 : value.number();
        else if (value.toText().string().ends_with("%"))
            m_percent += std::trunc(Value(value.toText().slice(0, -1)).number());
    }
    void addBuffs(const Value& ids)
    {
        const Value table = Data::table("SData_Buff");
        const auto addOne = [&](const Value& id) {
            if (const Value buff = table[id]; buff["生效条件"] == "必定")
                add(buff["属性"]);
        };
        if (const auto* several = ids.as<List>())
            for (const Value& id : *several)
                addOne(id);
        else
            addOne(ids);
    }
    double result() const
    {
        const double extra = std::trunc(m_number * m_percent * 0.01);
        return std::trunc(m_number + extra);
    }

private:
    const char* m_name;
    double m_number = 0;
    double m_percent = 0;
};

void addTraits(Sum& sum, const Value& role)
{
    for (const char* side : { "正面", "负面" })
        for (const auto& [trait, state] : *role["特质"][side].to<Ref<Map>>())
            sum.addBuffs(Data::table("SData_Trait")[trait]["buff"]);
}

} // namespace

Ref<Map> Roles::make(int id, int baseid, int level)
{
    const Ref<Map> role = record({ { "id", id }, { "baseid", baseid }, { "等级", level },
        { "品质", baseid == mainRole ? 3 : baseid % 10 }, { "星级", 1 }, { "星级经验", 0 }, { "当前经验", 0 } });
    const Value job = jobOf(role);
    role->set("职业", job["职业"]);
    role->set("昵称", job["昵称"][0]);
    const Ref<Map> skills = dictionary();
    for (const Value& skill : *job["起始技能"].to<Ref<List>>())
        skills->set(skill, 1);
    for (const Value& skill : *job["可学技能"].to<Ref<List>>())
        skills->set(skill, 0);
    role->set("拥有技能", skills);
    role->set("装备技能", deepCopy(job["起始技能"]));
    role->set("装备", record({ { "武器", -1 }, { "防具", dictionary() } }));
    role->set("宝石", dictionary({ { 1, list() }, { 2, list() }, { 3, list() } }));
    role->set("特质", record({ { "正面", dictionary() }, { "负面", dictionary() } }));
    if (baseid == mainRole)
        role->set("主角", 1);
    refresh(*role);
    return role;
}

void Roles::refresh(Map& role)
{
    const Value rules = Data::rules("heroes"), values = deepCopy(jobOf(&role)["属性"]);
    const double level = role.get("等级").number();
    const double factor = (1 + rules["每级成长"].number() / 100 * (level - 1))
        * (1 + rules["品质成长"][role.get("品质")].number() / 100)
        * (1 + rules["每星成长"].number() / 100 * (role.get("星级").number() - 1));
    for (const Value& name : *rules["成长属性"].to<Ref<List>>())
        values.set(name, std::floor(values[name].number() * factor + 1e-6));
    // The client adds up nothing but these for a party's chances.
    for (const char* name : { "解锁隐藏", "陷阱解除" }) {
        Sum sum(name);
        sum.add(values);
        addTraits(sum, &role);
        values.set(name, sum.result());
    }
    role.set("属性", values);
    role.set("所需经验", rules["每级经验"].number() * level);
}

Value Roles::find(const Player& player, const Value& id)
{
    const Value role = player["佣兵"][id];
    if (!role.as<Map>())
        throw Refusal("没有这个佣兵！");
    return role;
}

Value Roles::main(const Player& player)
{
    for (const auto& [id, role] : *player["佣兵"].to<Ref<Map>>())
        if (role["主角"] == 1)
            return role;
    throw Refusal("没有主角！");
}

std::vector<Value> Roles::party(const Player& player)
{
    std::vector<Value> all;
    if (const auto* seats = player["阵型"]["1"].as<Map>())
        for (const auto& [seat, sitting] : *seats)
            if (const Value role = player["佣兵"][sitting["佣兵"]]; role.as<Map>())
                all.push_back(role);
    return all;
}

double Roles::chance(const Player& player, const char* value)
{
    double sum = 0;
    for (const Value& role : party(player))
        sum += role["属性"][value].integer();
    return sum;
}

int Roles::nextID(const Player& player)
{
    int last = 0;
    for (const auto& [id, role] : *player["佣兵"].to<Ref<Map>>())
        last = std::max(last, id.integer());
    return last + 1;
}

void Roles::dismiss(Player& player, const Value& role, double now)
{
    const Value id = role["id"];
    const Ref<Map> gems = dictionary();
    for (const auto& [group, sockets] : *role["宝石"].to<Ref<Map>>())
        for (const Value& gem : *sockets.to<Ref<List>>())
            if (gem.number() > 0)
                gems->set(gem, gems->get(gem).integer() + 1);
    const Ref<List> back = list();
    for (const auto& [gem, count] : *gems)
        back->add(record({ { "类型", "道具" }, { "baseid", gem }, { "数量", count } }));
    Letters::deliver(player, back,
        record({ { "标题", "他留下的宝石" }, { "发件人", "酒馆老板" },
            { "内容", "他走的时候把宝石留在了桌上。\n你的背包装不下，我先替你收着。\n\n——酒馆老板" } }),
        now);
    Equipment::takeAllOff(player, role);
    Formation::leave(player, id);
    player.change("修改佣兵", record({ { id, "删除" } }));
}

void Roles::change(Player& player, const Value& role, Pairs details)
{
    const Ref<Map> news = record(details);
    if (news->has("特质")) { // Some of them are part of his values.
        const Value changed = deepCopy(role);
        changed.set("特质", news->get("特质"));
        refresh(*changed.as<Map>());
        news->set("属性", changed["属性"]);
    }
    player.change("修改佣兵", record({ { role["id"], news } }));
}

int Roles::gain(Player& player, const Value& role, double experience)
{
    const Value grown = deepCopy(role);
    double has = role["当前经验"].number() + experience;
    int levels = 0;
    for (; has >= grown["所需经验"].number(); ++levels) {
        has -= grown["所需经验"].number();
        grown.set("等级", grown["等级"].number() + 1);
        refresh(*grown.as<Map>());
    }
    if (levels == 0)
        change(player, role, { { "当前经验", has } });
    else
        change(player, role,
            { { "等级", grown["等级"] }, { "当前经验", has }, { "所需经验", grown["所需经验"] },
                { "属性", grown["属性"] } });
    return levels;
}

double Roles::progress(const Value& role) { return role["当前经验"].number() / role["所需经验"].number(); }

double Roles::fullLife(const Value& role) { return value(role, "hp"); }

double Roles::value(const Value& role, const char* name)
{
    Sum sum(name);
    sum.add(role["属性"]);

    std::map<int, int> sets;
    const auto addPiece = [&](const Value& piece) {
        if (!piece.as<Map>())
            return;
        sum.add(piece["基础属性"]);
        sum.add(piece["附加属性"]);
        ++sets[piece["套装"].integer()];
    };
    addPiece(role["装备"]["武器"]);
    for (const auto& [position, piece] : *role["装备"]["防具"].to<Ref<Map>>())
        addPiece(piece);
    for (const auto& [set, pieces] : sets)
        if (const auto* effects = Data::table("SData_Set")[set]["效果"].as<Map>())
            for (const auto& [needed, effect] : *effects)
                if (needed.number() <= pieces)
                    sum.add(effect);
    for (const auto& [row, gems] : *role["宝石"].to<Ref<Map>>())
        for (const Value& gem : *gems.to<Ref<List>>())
            sum.add(Data::table("SData_Misc")[gem]["效果"]);

    addTraits(sum, role);
    for (const auto& [id, level] : *role["拥有技能"].to<Ref<Map>>())
        if (const Value skill = Data::table("SData_Skills")[id]; level.number() > 0 && skill["Type"] == "被动") {
            const Value raised = skill["升级"][level]["自身buff"];
            sum.addBuffs(raised.isAbsent() ? skill["自身buff"] : raised);
        }
    return sum.result();
}

double Roles::life(const Value& role)
{
    const Value state = role["当前状态"], life = state["hp"];
    return life.isAbsent() ? fullLife(role) : life.number();
}

void Roles::hearState(const Player& player, const Value& id, const Value& state)
{
    const Value role = find(player, id);
    if (!state.isAbsent() && (!state.as<Map>() || state["hp"].number() < 0))
        throw Refusal("佣兵的状态不正确！");
    role.set("当前状态", state.isAbsent() ? Value(record()) : state);
}

void Roles::setLife(Player& player, const Value& role, double life)
{
    const Value known = role["当前状态"]["hpMax"];
    const double full = known.isAbsent() ? fullLife(role) : known.number();
    const Value state = record({ { "hp", std::floor(std::clamp(life, 0.0, full)) }, { "hpMax", full } });
    if (const Value lasting = role["当前状态"]["buff"]; !lasting.isAbsent())
        state.set("buff", lasting);
    change(player, role, { { "当前状态", state } });
}
