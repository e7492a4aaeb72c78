#include "server/upkeep.h"

#include "object/class.h"
#include "object/serial.h"
#include "server/activities.h"
#include "server/calendar.h"
#include "server/command.h"
#include "server/data.h"
#include "server/goods.h"
#include "server/letters.h"
#include "server/shop.h"

#include <cmath>

namespace {

constexpr int fullStamina = 100;

double minutesEach() { return Data::table("SData_Default")["体力恢复"].number() * 60000; }

void tellStamina(Player& player, double stamina, double now)
{
    const Value next = player.notes->get("体力恢复");
    player.change("体力", stamina);
    player.change("体力恢复时间", next.isAbsent() ? 0 : std::ceil((next.number() - now) / 1000));
}

void rest(Player& player, double now)
{
    double stamina = player["体力"].number();
    if (stamina >= fullStamina)
        return;
    const double before = stamina;
    double next = player.notes->get("体力恢复").number();
    if (!(next <= now + minutesEach())) // Nobody noted the time, or the clock was put back.
        next = now + minutesEach();
    for (; next <= now && stamina < fullStamina; next += minutesEach())
        ++stamina;
    player.notes->set("体力恢复", stamina < fullStamina ? Value(next) : Value(nullptr));
    if (stamina != before)
        tellStamina(player, stamina, now);
}

} // namespace

static void beginDay(Player& player, std::mt19937& random, double now)
{
    const int today = Calendar::day(now);
    const Value last = player.notes->get("日期");
    if (last == today)
        return;
    player.notes->set("日期", today);
    const Value all = deepCopy(player["商城"]);
    all.set("免费刷新次数", Data::rules("shops")["商店"]["每日免费刷新"]);
    const Value mall = Data::table("SData_Mall")["商品"];
    for (const Value& row : *mall.to<Ref<List>>())
        if (const Value sale = all["商城"][row["商品id"]];
            !sale.isAbsent() && row["商品限量文字"].toText().startsWith("每天"))
            sale.set("已购买", 0);
    player.change("商城", all);
    Shop::restock(player, random);
    if (last.isAbsent()) { // The letters that awaited him
        for (const auto& [id, mail] : *player.mails)
            Letters::date(mail, now);
        return;
    }
    player.notes->set("换货", now);
    Activities::beginDay(player, now);
}

void Upkeep::refresh(Player& player, std::mt19937& random, double now)
{
    rest(player, now);
    beginDay(player, random, now);
}

void Upkeep::countTickets(Player& player)
{
    const Value items = Data::table("SData_Other"), known = player["酒馆"];
    const int basic = Goods::count(player, items["基础招募券"].integer());
    const int better = Goods::count(player, items["高级招募券"].integer());
    if (known["总招募券"] == basic && known["总招募券2"] == better)
        return;
    const Value tavern = deepCopy(known);
    tavern.set("总招募券", basic);
    tavern.set("总招募券2", better);
    player.change("酒馆", tavern);
}

void Upkeep::tire(Player& player, double stamina, double now)
{
    const double left = player["体力"].number() - stamina;
    if (left < 0)
        throw Refusal("体力不足！");
    if (player["体力"].number() >= fullStamina && left < fullStamina)
        player.notes->set("体力恢复", now + minutesEach());
    tellStamina(player, left, now);
}
