#include "server/upkeep.h"

#include "object/class.h"
#include "server/command.h"
#include "server/data.h"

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
    if (!(next <= now + minutesEach())) // Nobody noted it, or the clock was put back.
        next = now + minutesEach();
    for (; next <= now && stamina < fullStamina; next += minutesEach())
        ++stamina;
    player.notes->set("体力恢复", stamina < fullStamina ? Value(next) : Value(nullptr));
    if (stamina != before)
        tellStamina(player, stamina, now);
}

} // namespace

void Upkeep::refresh(Player& player, double now) { rest(player, now); }

void Upkeep::tire(Player& player, double stamina, double now)
{
    const double left = player["体力"].number() - stamina;
    if (left < 0)
        throw Refusal("体力不足！");
    if (player["体力"].number() >= fullStamina && left < fullStamina)
        player.notes->set("体力恢复", now + minutesEach());
    tellStamina(player, left, now);
}
