#include "server/formation.h"

#include "object/class.h"
#include "server/command.h"
#include "server/deeds.h"

#include <algorithm>

// Seats in front, in the middle and behind. Those between them have no place in a fight.
static constexpr int seats[] = { 2, 4, 5, 6, 7, 8, 9 };

static Ref<Map> whole(const Player& player)
{
    const Ref<Map> all = dictionary();
    for (const int seat : seats) {
        const int role = player["阵型"]["1"][seat]["佣兵"].integer();
        all->set(seat, record({ { "佣兵", role > 0 ? role : -1 } }));
    }
    return all;
}

void Formation::set(Player& player, const Value& changes)
{
    const Ref<Map> all = whole(player);
    const Ref<Map> wanted = changes.to<Ref<Map>>();
    if (!wanted)
        throw Refusal("没有阵型！");
    for (const auto& [seat, sitting] : *wanted) {
        const int role = sitting["佣兵"].integer();
        if (!all->has(seat))
            throw Refusal("这个位置不能使用！");
        if (role > 0 && player["佣兵"][role].isAbsent())
            throw Refusal("没有这个佣兵！");
        if (role > 0) // Who moves leaves his old seat.
            for (const auto& [other, occupant] : *all)
                if (occupant["佣兵"] == role && !wanted->has(other))
                    occupant.set("佣兵", -1);
        all->set(seat.number(), record({ { "佣兵", role > 0 ? role : -1 } }));
    }
    int count = 0;
    bool hasMain = false;
    std::vector<int> known;
    for (const auto& [seat, sitting] : *all)
        if (const int role = sitting["佣兵"].integer(); role > 0) {
            ++count;
            hasMain |= player["佣兵"][role]["主角"] == 1;
            if (std::ranges::find(known, role) != known.end())
                throw Refusal("一名佣兵只能站一个位置！");
            known.push_back(role);
        }
    if (!hasMain)
        throw Refusal("主角不能离开队伍！");
    if (count > player["编队人数上限"].integer())
        throw Refusal("编队最多" + player["编队人数上限"].toText().string() + "人！");
    player.change("阵型", record({ { 1, all } }));
    Deeds::tell(player, "布阵", count);
}

void Formation::leave(Player& player, const Value& role)
{
    const Ref<Map> all = whole(player);
    for (const auto& [seat, sitting] : *all)
        if (sitting["佣兵"] == role) {
            sitting.set("佣兵", -1);
            return player.change("阵型", record({ { 1, all } }));
        }
}
