#include "Games/Fights/Stage/Fight_RoleHPMc.h"

#include "Games/Fights/Fight_Role.h"
#include "Games/Fights/fight_words.h"
#include "assets/MySourceManager.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(Fight_RoleHPMc, Sprite, onShowF, setActPosition);

void Fight_RoleHPMc::construct(Fight_Role* role)
{
    m_role = role;
    touchable(false);
    m_view = MySourceManager::getInstance()->getSprFromSwf("SWF_FightView", "spr_HP条");
    if (!m_view)
        return;
    addChild(m_view);
    _mc = m_view->getChildByName("_mc");
    m_width = _mc ? _mc->width() : 0;
    m_controls = make<MyViewAllCompsController>(m_view, true, "SWF_FightView");
    m_controls->setText("tx_name", role->camp == 2 ? role->Name : Text(""));
    onShowF();
}

void Fight_RoleHPMc::dispose()
{
    const Ref<Fight_RoleHPMc> kept = this;
    destroy(m_controls, _mc, m_view);
    m_role = nullptr;
    Sprite::dispose();
    retire();
}

void Fight_RoleHPMc::onShowF()
{
    if (!_mc)
        return;
    const double share = m_role->get属性(attr::hp).number() / m_role->get属性(attr::hpMax).number();
    visible(share > 0);
    if (share > 0)
        _mc->width(m_width * std::min(share, 1.0));
}

void Fight_RoleHPMc::setActPosition(int place)
{
    if (m_controls)
        m_controls->setNum("num_行动顺序", place);
}
