#include "Games/Fuben/Windows/Fuben_UI_RoleList_One.h"

#include "assets/MySourceManager.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/MyView/TmpMovieClip.h"

REFLECT(Fuben_UI_RoleList_One, GamePanel, showRole, checkExp, checkLevelUp, nowRole, FunTap);

static constexpr const char* partyLibrary = "SWF_Fuben";

void Fuben_UI_RoleList_One::construct(const Ref<SwfSprite>& slot, const Function& onTap)
{
    x(slot->x());
    y(slot->y());
    if (!takePlace(slot))
        return;
    FunTap = onTap;
    m_bar = view->getChildByName("_hp");
    m_fullWidth = m_bar ? m_bar->width() : 0;
    if (const Ref<SwfSprite> place = view->getSprite("head"))
        m_head = own(make<HeadIconModel>(nullptr, place));
    view->touchGroup = true;
    const Ref<MyMouseEventGpu> touch = own(make<MyMouseEventGpu>(view));
    touch->setValue("停止冒泡"); // Nobody walks to a head.
    touch->setValue("点击", whileAlive(this, [this] {
        if (nowRole && !busy())
            FunTap(nowRole);
    }));
}

void Fuben_UI_RoleList_One::dispose()
{
    m_wounds.clear();
    m_head = nullptr;
    destroy(m_deadMark);
    m_bar = nullptr;
    nowRole = nullptr;
    GamePanel::dispose();
}

void Fuben_UI_RoleList_One::showRole(const Ref<RoleModel>& hero)
{
    nowRole = hero;
    if (m_head)
        m_head->initF(hero);
    visible(static_cast<bool>(hero));
    if (hero) {
        showLife();
        showWounds();
    } else {
        controls->setNum("num_hp", "");
        destroy(m_deadMark);
    }
}

void Fuben_UI_RoleList_One::showLife()
{
    const Value values = nowRole->getFightRoleInfo(true)->get("属性");
    const int hp = values["hp"].integer(), most = values["hpMax"].integer();
    controls->setNum("num_hp", Value(hp).toText() + "/" + Value(most).toText());
    if (m_bar)
        m_bar->width(m_fullWidth * std::min(most > 0 ? double(hp) / most : hp, 1.0));
    if (hp > 0)
        return destroy(m_deadMark);
    if (m_deadMark)
        return;
    m_deadMark = MySourceManager::getInstance()->getImgFromSwf(partyLibrary, "img_死亡");
    if (!m_deadMark || !m_head)
        return;
    m_deadMark->x(m_head->x());
    m_deadMark->y(m_head->y());
    view->addChildAt(m_deadMark, view->getChildIndex(m_head) + 1);
}

void Fuben_UI_RoleList_One::showWounds()
{
    const auto* buffs = nowRole->infoTemp["buff"].as<List>();
    const std::size_t count = buffs ? buffs->length() : 0;
    while (m_wounds.size() > count) {
        m_wounds.back()->removeFromParent(true);
        m_wounds.pop_back();
    }
    while (m_wounds.size() < count) {
        const Ref<SwfImage> wound = MySourceManager::getInstance()->getImgFromSwf(partyLibrary, "img_Icon流血");
        if (!wound)
            return;
        wound->x(31.0 * double(m_wounds.size()));
        wound->y(-33);
        view->addChild(wound);
        m_wounds.push_back(wound);
    }
}

// Changes after a fight

Ref<SwfSprite> Fuben_UI_RoleList_One::clip(const char* name) const
{
    return MySourceManager::getInstance()->getMcFromSwf(partyLibrary, name);
}

bool Fuben_UI_RoleList_One::checkExp(const Function& onEnd)
{
    const int experience = nowRole ? std::exchange(nowRole->isTemp_exp, 0) : 0;
    const Ref<SwfSprite> shown = experience > 0 ? clip("mc_经验动画") : nullptr;
    if (!shown)
        return false;
    if (const Ref<SwfSprite> sign = shown->getSprite("_exp"))
        make<MyViewTXController>(sign)->setText("tx_exp", "经验+" + Value(experience).toText());
    addChild(make<TmpMovieClip>(shown, onEnd));
    return true;
}

bool Fuben_UI_RoleList_One::checkLevelUp()
{
    const Ref<SwfSprite> shown = nowRole && std::exchange(nowRole->isTemp_lvup, false) ? clip("mc_升级动画") : nullptr;
    if (shown)
        addChild(make<TmpMovieClip>(shown));
    return static_cast<bool>(shown);
}
