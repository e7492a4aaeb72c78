#include "Games/Hospital/ViewClass_Hospital.h"

#include "Games/Hospital/Hospital_WinCure.h"
#include "Games/Models/PlayerMain.h"
#include "Games/Models/views/UserInfoModel.h"
#include "net/CMD/commands.h"
#include "shell/SoundManagerMy.h"
#include "shell/Tool_Function.h"

REFLECT(ViewClass_Hospital, GameWindow);

void ViewClass_Hospital::construct(const Function& fun)
{
    Fun = fun;
    reportAs("医院");
    open("SWF_Hospital", "spr_View", { "yiyuan", "summon_reward" }, Tool_Function::onFitViewToScreen);
}

void ViewClass_Hospital::onOpen()
{
    SoundManagerMy::getInstance()->playSound("yiyuan");
    own(make<UserInfoModel>(
        view->getSprite("_账号信息"), bind<&ViewClass_Hospital::showTickets>(this))); // The mall sells some.
    m_traits = own(make<hospital_roleWin>(view->getSprite("医疗窗"), bind<&ViewClass_Hospital::onTrait>(this)));
    m_heroes = own(make<RoleListModel>(view->getSprite("rolelist"), bind<&ViewClass_Hospital::onHero>(this)));
    showTickets();
}

void ViewClass_Hospital::showTickets()
{
    constexpr int lockTicket = 305, cureTicket = 306;
    const Ref<PlayerMain> player = PlayerMain::getInstance();
    controls->setText("tx_锁定券数量当前", player->getItemNumByBaseID(lockTicket));
    controls->setText("tx_医疗券数量当前", player->getItemNumByBaseID(cureTicket));
}

void ViewClass_Hospital::onHero()
{
    if (m_heroes && m_heroes->nowRoleModel && !busy())
        m_traits->initRole(m_heroes->nowRoleModel);
}

void ViewClass_Hospital::onTrait(const Ref<hospital_traitOne>& slot)
{
    const Function answer = busyUntil(whileAlive(this, [this, slot](bool isConfirmed) {
        if (isConfirmed)
            onConfirmed(slot);
    }));
    own(make<Hospital_WinCure>(answer, slot->ID, slot->isGood, slot->isOn()));
}

void ViewClass_Hospital::onConfirmed(const Ref<hospital_traitOne>& slot)
{
    SoundManagerMy::getInstance()->playSound("summon_reward");
    ask<CMD119>({ { "佣兵id", m_traits->hero->NetID }, { "特质id", slot->ID },
                    { "操作", Hospital_WinCure::operation(slot->isGood, slot->isOn()) } },
        bind<&ViewClass_Hospital::onDone>(this));
}

void ViewClass_Hospital::onDone()
{
    m_traits->initRole(m_traits->hero);
    showTickets();
}
