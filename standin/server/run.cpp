#include "server/run.h"

#include "object/class.h"
#include "object/serial.h"
#include "server/data.h"
#include "server/goods.h"
#include "server/roles.h"

#include <algorithm>

Value missionRow(const Value& id)
{
    const Value floors = Data::table("SData_Dungeon");
    for (const auto& [floor, missions] : *floors.to<Ref<Map>>())
        if (const Value row = missions[id]; row.as<Map>())
            return row;
    throw Refusal("没有这个关卡！");
}

void Run::begin(Player& player, const Value& mission, const Value& merchantsGoods)
{
    const Ref<Map> before = record();
    for (const Value& role : Roles::party(player))
        before->set(role["id"],
            record({ { "id", role["id"] }, { "等级前", role["等级"] }, { "经验前", Roles::progress(role) } }));
    player.notes->set("副本", record({ { "佣兵", before }, { "收获", list() }, { "地上", record() } }));
    player.values->set("副本状态",
        record({ { "关卡id", mission }, { "当前坐标", "" }, { "怪物", list() }, { "宝箱", list() }, { "陷阱", list() },
            { "神像", list() }, { "隐藏", record() }, { "隐藏商人", merchantsGoods }, { "怒气", 0 } }));
}

static Value open(const Player& player)
{
    if (!Run::isOpen(player))
        throw Refusal("不在副本中！");
    return player["副本状态"];
}

Run::Run(Player& player)
    : mission(open(player)["关卡id"]),
      row(missionRow(mission)),
      state(player["副本状态"]),
      notes(player.notes->get("副本")),
      m_player(player)
{
}

void Run::close(const char* kind, const Value& square, const char* reason)
{
    if (state[kind].isAbsent()) // The run was begun before such things were noted.
        state.set(kind, list());
    const Ref<List> closed = state[kind].to<Ref<List>>();
    if (closed->indexOf(square) >= 0)
        throw Refusal(reason);
    closed->add(square);
}

void Run::find(Request& request, const Ref<List>& goods, const Value& square)
{
    const Ref<List> rest = Goods::giveWhatFits(m_player, goods), taken = list(), shown = list(), left = list();
    for (const Value& one : *goods)
        if (rest->indexOf(one) < 0) {
            taken->add(one);
            shown->add(Goods::shown(m_player, one));
        } else {
            left->add(Goods::shown(m_player, one));
        }
    collect(taken);
    if (taken->length() > 0)
        request.reply->set("获得物品", shown);
    if (rest->length() > 0) {
        request.reply->set("剩余物品", left);
        notes["地上"].set(square, rest);
    }
}

Ref<List> Run::lying(const Value& square) const
{
    const Value goods = notes["地上"][square];
    return goods.isAbsent() ? list() : goods.to<Ref<List>>();
}

void Run::collect(const Ref<List>& goods)
{
    const Ref<List> all = notes["收获"].to<Ref<List>>();
    for (const Value& one : *goods) {
        const auto isAlike = [&](const Value& known) {
            return known["类型"] == one["类型"] && known["baseid"] == one["baseid"] && !Goods::isEquipment(one["类型"]);
        };
        const auto same = std::ranges::find_if(all->items, isAlike);
        if (same == all->items.end())
            all->add(deepCopy(one));
        else
            same->set("数量", (*same)["数量"].number() + one["数量"].number());
    }
}

void Run::end()
{
    m_player.change("副本状态", nullptr);
    m_player.notes->remove("副本");
}
