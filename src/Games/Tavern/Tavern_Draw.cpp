#include "Games/Tavern/Tavern_Draw.h"

#include "Games/Models/PlayerMain.h"
#include "display/text/text_field.h"
#include "object/date.h"
#include "shell/MainManagerOne.h"
#include "shell/Tool_Function.h"

#include <limits>

REFLECT(Tavern_Draw, GamePanel, updateMT, readonly(isFree), readonly(tickets), type, countSec);

void Tavern_Draw::construct(const Ref<SwfSprite>& panel, const Function& fun, const Text& pool)
{
    Fun = fun;
    type = pool;
    if (!takePlace(panel))
        return;
    updateMT();
    own(make<MainManagerOne>())->addEnterSecondFun(bind<&Tavern_Draw::updateMT>(this));
}

int Tavern_Draw::tickets() const
{
    return PlayerMain::getInstance()->Dic_酒馆[type == "基础" ? "总招募券" : "总招募券2"].integer();
}

void Tavern_Draw::updateMT()
{
    controls->setText("tx_招募券数量", tickets()); // The mall sells them, too.
    const Text time = PlayerMain::getInstance()->Dic_酒馆["免费时间"][type].text();
    const Ref<Date> free = time ? Tool_Function::onDate_String_to_Date(time) : nullptr;
    const double left = free ? Tool_Function::onDate_getBetween(Date::at(Date::now()), free, "秒") : -1;
    constexpr double longest = std::numeric_limits<int>::max(); // "2099/1/1" says never.
    countSec = free ? static_cast<int>(std::clamp(left, 0.0, longest)) : -1;

    show("免费倒计时", countSec > 0);
    show("免费角标", countSec == 0);
    const Ref<SwfSprite> countdown = view->getSprite("免费倒计时");
    if (const Ref<TextField> text = countdown ? countdown->getTextField("tx_倒计时") : nullptr) {
        const auto number = [](int value) { return Value(value).toText(); };
        const int hours = countSec / 3600;
        const Text rest = number(countSec / 60 % 60) + ":" + number(countSec % 60);
        text->text(hours > 0 ? number(hours) + ":" + rest : rest);
    }
}

void Tavern_Draw::show(const char* child, bool isShown) const
{
    if (const Ref<DisplayObject> found = view->getChildByName(child))
        found->visible(isShown);
}
