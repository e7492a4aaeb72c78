#include "Games/Activity/Activity_investMoney.h"

#include "Games/Models/GameObjectModel.h"
#include "Games/Models/views/things/IconModel.h"

REFLECT(Activity_investMoney, Activity_Panel);

void Activity_investMoney::construct(const Ref<SwfSprite>& sprite, const Value& activity)
{
    begin(sprite, activity, "连续充值");
    if (const Ref<SwfSprite> place = view->getSprite("碎片"))
        own(make<IconModel>(make<GameObjectModel>(activity["详情"]["物品"]), place))->openOnTap();
    showProgress();
}

void Activity_investMoney::showProgress()
{
    const Value state = progress("连续充值");
    const int days = state["充值天数"].isAbsent() ? 0 : state["充值天数"].integer();
    controls->setText("tx_time", days);
    if (controls->MBC) {
        controls->MBC->onPause("btn_领取", days < m_activity["详情"]["充值天数"].integer());
        controls->MBC->onVisible("btn_领取", state["已领取"] != true);
    }
    if (const Ref<DisplayObject> mark = view->getChildByName("还没充值"))
        mark->visible(days == 0 || state["今日充值"] != true);
}
