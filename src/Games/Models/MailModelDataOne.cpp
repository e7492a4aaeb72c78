#include "Games/Models/MailModelDataOne.h"

#include "shell/Tool_Function.h"

REFLECT(MailModelDataOne, Object, ID, Name, strMessage, dateSend, timeSend, timeEnd, from, Flag, Arr_gift, hasGifts,
    getLastTime);

void MailModelDataOne::construct(const Value& mail)
{
    ID = mail["id"].integer();
    Name = mail["标题"].text();
    strMessage = mail["内容"].text();
    timeSend = mail["发送时间"].text();
    dateSend = Tool_Function::onDate_String_to_Date(timeSend);
    if (dateSend) {
        const auto number = [](int value) { return Value(value).toText(); };
        timeSend = number(dateSend->getFullYear()) + "年" + number(dateSend->getMonth() + 1) + "月"
            + number(dateSend->getDate()) + "日 " + number(dateSend->getHours()) + "时";
    }
    timeEnd = mail["过期时间"].text();
    from = mail["发件人"];
    Flag = mail["状态"].integer();
    Arr_gift = mail["附件"];
}

bool MailModelDataOne::hasGifts() const
{
    const auto* gifts = Arr_gift.as<List>();
    return gifts && gifts->length() > 0;
}

Text MailModelDataOne::getLastTime() const
{
    const Ref<Date> end = Tool_Function::onDate_String_to_Date(timeEnd);
    const double minutes = end ? Tool_Function::onDate_getBetween(Date::at(Date::now()), end, "分") : 0;
    const int hours = static_cast<int>(minutes / 60);
    if (minutes <= 0)
        return "0分";
    return minutes < 60 ? Value(minutes).toText() + "分"
        : hours < 24    ? Value(hours).toText() + "小时"
                        : Value(hours / 24).toText() + "天";
}
