#include "Games/Activity/Activity_LoginGift.h"

#include "Games/Models/GameObjectModel.h"
#include "Games/Models/views/things/IconModel.h"
#include "assets/MySourceManager.h"
#include "display/text/text_field.h"
#include "net/CMD/commands.h"
#include "ui/Tools/AlertSmall.h"

REFLECT(Activity_LoginGift, Activity_Panel);

static constexpr const char* dayList = "签到";

void Activity_LoginGift::construct(const Ref<SwfSprite>& sprite, const Value& activity)
{
    begin(sprite, activity, "登陆奖励");
    if (!controls->MS)
        return;
    const Ref<List> rows = list();
    for (int day = 1; !activity["详情"][day].isAbsent(); ++day) {
        const Ref<SwfSprite> cell = controls->MS->getSlideOne_ByNameFromSwf("SWF_Activity", dayList);
        if (!cell)
            break;
        own(make<IconModel>(make<GameObjectModel>(activity["详情"][day]), cell->getSprite("mc1")))->openOnTap();
        if (const Ref<TextField> text = cell->getTextField("tx_天"))
            text->text("第" + Value(day).toText() + "天");
        m_days.push_back(cell);
        rows->add(cell);
    }
    controls->MS->addSlideMc(dayList, list({ rows, nullptr }));
    showProgress();
}

void Activity_LoginGift::showProgress()
{
    const Value state = progress("签到");
    if (state.isAbsent())
        return;
    if (controls->MBC)
        controls->MBC->onPause("btn_领取", state["可领"] == false); // Until tomorrow.
    const int today = state["天数"].integer();
    for (int day = 1; day <= static_cast<int>(m_days.size()); ++day) {
        const Ref<SwfSprite> cell = m_days[day - 1];
        if (const Ref<DisplayObject> claimed = cell->getChildByName("_on"))
            claimed->visible(day < today || (day == today && state["可领"] == false));
        if (day != today || state["可领"] == false)
            continue;
        if (!m_today)
            m_today = MySourceManager::getInstance()->getMcFromSwf("SWF_Activity", "mc_7天可领特效");
        if (m_today)
            cell->addChild(m_today);
    }
}

void Activity_LoginGift::onButton(const Text& name)
{
    if (name == "btn_领取")
        ask<CMD127>({ { "操作", "领取" } }, [] { AlertSmall::showF("领取成功！"); });
}
