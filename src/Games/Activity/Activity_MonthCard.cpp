#include "Games/Activity/Activity_MonthCard.h"

#include "Games/Shops/payment.h"
#include "StaticDatas/tables.h"

REFLECT(Activity_MonthCard, Activity_Panel);

void Activity_MonthCard::construct(const Ref<SwfSprite>& sprite, const Value& activity)
{
    begin(sprite, activity, "月卡");
    showProgress();
}

void Activity_MonthCard::showProgress()
{
    const Value days = progress("月卡")[m_activity["商品"]]["天数"];
    controls->setText("tx_time", days.number() > 0 ? days : Value(0));
}

void Activity_MonthCard::onButton(const Text& name)
{
    const Value id = m_activity["商品"], card = SData_Activity::getInstance()->Dic_monthCard[id];
    if (name != "btn_购买" || card["货币"] != "人民币")
        return;
    const Ref<Map> order = paymentOrder(id, card["价格"], card["充值类型"]);
    order->set("name", m_activity["标题"]);
    const Function onEnd = busyUntil();
    if (!pay(order, "购买失败！", onEnd))
        onEnd();
}
