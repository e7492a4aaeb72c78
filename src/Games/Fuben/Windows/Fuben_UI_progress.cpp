#include "Games/Fuben/Windows/Fuben_UI_progress.h"

#include "Games/Fuben/exploration.h"
#include "Games/Models/PlayerMain.h"
#include "shell/MyEventManagerOne.h"
#include "ui/Tools/ProgressBar.h"

REFLECT(Fuben_UI_progress, GamePanel);

Fuben_UI_progress::Fuben_UI_progress() = default;
Fuben_UI_progress::~Fuben_UI_progress() = default;

void Fuben_UI_progress::construct(const Ref<SwfSprite>& place, int mission)
{
    m_mission = mission;
    if (!takePlace(place))
        return;
    m_bar = own(make<ProgressBar>());
    m_bar->initScaling(view->getChildByName("_进度条"));
    own(make<MyEventManagerOne>())
        ->addListenerF(PlayerMain::changed("Dic_Fuben"), bind<&Fuben_UI_progress::onRefreshF>(this));
    onRefreshF();
}

void Fuben_UI_progress::onRefreshF()
{
    const double degree = Exploration::degree(PlayerMain::getInstance()->Dic_Fuben[m_mission]);
    controls->setText("tx_探索度", Exploration::percent(degree));
    m_bar->ratio(degree);
}
