#include "Games/Activity/Activity_Panel.h"

#include "Games/Models/PlayerMain.h"
#include "shell/MyEventManagerOne.h"

REFLECT(Activity_Panel, GamePanel);

void Activity_Panel::begin(const Ref<SwfSprite>& sprite, const Value& activity, const Text& screen)
{
    m_activity = activity;
    reportAs(screen);
    takePlace(sprite);
    controls->setText("tx_标题", activity["标题"]);
    wrapText("tx_描述");
    controls->setText("tx_描述", activity["描述"]);
    own(make<MyEventManagerOne>())
        ->addListenerF(PlayerMain::changed("活动"), bind<&Activity_Panel::showProgress>(this));
}

Value Activity_Panel::progress(const char* kind) { return PlayerMain::getInstance()->Dic_Acti[kind]; }
