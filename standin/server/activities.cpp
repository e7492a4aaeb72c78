#include "server/activities.h"

#include "object/class.h"
#include "object/serial.h"
#include "server/calendar.h"
#include "server/command.h"
#include "server/data.h"
#include "server/goods.h"
#include "server/letters.h"

namespace {

Value detailsOf(const char* kind)
{
    const Value all = Data::table("SData_Activity");
    for (const Value& activity : *all.to<Ref<List>>())
        if (activity["类型"] == kind)
            return activity["详情"];
    throw Refusal("活动已经结束！");
}

// What comes each day with a card.
void sendOil(Player& player, double now)
{
    const Value mall = Data::table("SData_Mall")["商品"];
    for (const Value& row : *mall.to<Ref<List>>())
        if (row["类型"] == "月卡")
            Letters::send(player,
                record({ { "标题", "今天的灯油" }, { "发件人", "城镇议会" },
                    { "内容", "塔今晚也亮着，谢谢你。\n这是今天的一份。\n\n——城镇议会" }, { "附件", row["礼包"] } }),
                now);
}

} // namespace

void Activities::claimDay(Player& player)
{
    const Value all = deepCopy(player["活动"]), state = all["签到"];
    if (state["可领"] != true)
        throw Refusal("今天已经领取过了！");
    Goods::give(player, detailsOf("签到")[state["天数"]]);
    state.set("可领", false);
    player.change("活动", all);
}

void Activities::sell(Player& player, const Value& pack, double now)
{
    const Value row = Data::table("SData_ActivityGoods")[pack], all = deepCopy(player["活动"]);
    const Value state = all["礼包"][pack];
    if (row.isAbsent())
        throw Refusal("没有这个礼包！");
    if (const Value from = row["开始时间"]; !from.isAbsent() && now < Calendar::time(from.toText().string()))
        throw Refusal("还没到可购买时间");
    if (const Value to = row["结束时间"]; !to.isAbsent() && now >= Calendar::time(to.toText().string()))
        throw Refusal("已超过可购买时间");
    if (!(state["可购买"].number() > 0))
        throw Refusal("已达到限购数量！");
    state.set("可购买", state["可购买"].number() - 1);
    player.change("活动", all);
    for (const Value& goods : *row["物品"].to<Ref<List>>())
        Goods::give(player, goods);
}

void Activities::addMonth(Player& player, const Value& card, double now)
{
    constexpr int days = 30;
    const Value all = deepCopy(player["活动"]), left = all["月卡"][card]["天数"];
    all["月卡"].set(card, record({ { "天数", left.integer() + days } }));
    player.change("活动", all);
    if (left.integer() == 0)
        sendOil(player, now);
}

void Activities::countPayment(Player& player)
{
    const Value all = deepCopy(player["活动"]), state = all["连续充值"], details = detailsOf("连续充值");
    if (state["今日充值"] == true)
        return;
    state.set("今日充值", true);
    state.set("充值天数", state["充值天数"].integer() + 1);
    if (state["已领取"] != true && state["充值天数"].number() >= details["充值天数"].number()) {
        state.set("已领取", true); // No button asks for the gift.
        Goods::give(player, details["物品"]);
    }
    player.change("活动", all);
}

void Activities::beginDay(Player& player, double now)
{
    const Value all = deepCopy(player["活动"]);
    if (const Value state = all["签到"]; state["可领"] == false) {
        const int next = state["天数"].integer() + 1;
        state.set("天数", detailsOf("签到")[next].isAbsent() ? 1 : next);
        state.set("可领", true);
    }
    if (const Value state = all["连续充值"]; !state.isAbsent()) {
        if (state["今日充值"] != true && state["已领取"] != true)
            state.set("充值天数", 0);
        state.set("今日充值", false);
    }
    if (const auto* cards = all["月卡"].as<Map>())
        for (const auto& [card, state] : *cards)
            if (const int days = state["天数"].integer(); days > 0) {
                state.set("天数", days - 1);
                if (days > 1)
                    sendOil(player, now);
            }
    player.change("活动", all);
}
