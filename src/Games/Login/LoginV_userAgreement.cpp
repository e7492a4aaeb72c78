#include "Games/Login/LoginV_userAgreement.h"

#include "StaticDatas/SData_IP.h"
#include "object/statics.h"
#include "shell/Tool_Function.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(LoginV_userAgreement, Object, canLogin, privacyPage);

static const Statics statics(Lifetime::Run, LoginV_userAgreement::privacyPage);

void LoginV_userAgreement::construct(const Ref<SwfSprite>& spr)
{
    m_sprite = spr;
    if (!spr)
        return;
    m_tick = spr->getChildByName("_同意");
    m_buttons = make<MyViewBtnController>(spr, bind<&LoginV_userAgreement::onClickF>(this));
}

void LoginV_userAgreement::destroyF()
{
    destroy(m_buttons, m_tick, m_sprite);
    retire();
}

bool LoginV_userAgreement::canLogin() const { return !m_tick || m_tick->visible(); }

void LoginV_userAgreement::visible(bool isVisible)
{
    if (m_sprite)
        m_sprite->visible(isVisible);
}

void LoginV_userAgreement::onClickF(const Text& name)
{
    if (name == "btn_同意" && m_tick)
        m_tick->visible(!m_tick->visible());
    else if (name == "btn_协议")
        Tool_Function::onOpenNetURL(
            privacyPage ? privacyPage : SData_IP::getInstance()->getHttpAddress() + "/privacy.html");
}
