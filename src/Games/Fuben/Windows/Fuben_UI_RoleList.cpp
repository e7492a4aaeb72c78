#include "Games/Fuben/Windows/Fuben_UI_RoleList.h"

#include "Games/Fuben/ViewClass_Fuben.h"
#include "Games/Fuben/Windows/Fuben_HurtHp.h"
#include "Games/Fuben/Windows/Fuben_UI_FuhuoWin.h"
#include "Games/Models/PlayerMain.h"
#include "StaticDatas/SData_EventNames.h"
#include "assets/MySourceManager.h"
#include "shell/Config.h"
#include "shell/MainManager.h"
#include "shell/MyEventManagerOne.h"
#include "shell/Tool_Function.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/MyView/LayerGpuManager.h"
#include "ui/MyView/TmpMovieClip.h"

REFLECT(Fuben_UI_RoleList, GamePanel, onRefreshF, checkExp, checkLevelUp, onBuffHurtOne, isReviving, FunTap, sprDanger);

Fuben_UI_RoleList::Fuben_UI_RoleList() = default;
Fuben_UI_RoleList::~Fuben_UI_RoleList() = default;

void Fuben_UI_RoleList::construct(const Ref<SwfSprite>& place, const Function& onTap)
{
    if (!takePlace(place))
        return;
    FunTap = onTap;
    const std::vector<Ref<DisplayObject>> children = view->children();
    if (children.size() > 1)
        m_pitch = children[1]->x() - children[0]->x();
    for (const Ref<DisplayObject>& child : children)
        if (const Ref<SwfSprite> sprite = dynamic_cast<SwfSprite*>(child.get()))
            m_slots.push_back(own(make<Fuben_UI_RoleList_One>(sprite, bind<&Fuben_UI_RoleList::onHero>(this))));
    own(make<MyEventManagerOne>())
        ->addListenerF(SData_EventNames::Role_Change, bind<&Fuben_UI_RoleList::onRefreshF>(this));
    onRefreshF();
}

void Fuben_UI_RoleList::dispose()
{
    destroy(m_revival, sprDanger);
    m_slots.clear();
    GamePanel::dispose();
}

void Fuben_UI_RoleList::onRefreshF()
{
    const std::vector<int> party = ViewClass_Fuben::party();
    double shift = 0;
    while (m_slots.size() > party.size()) { // Slots go for good: nobody joins in a dungeon.
        m_slots.back()->destroyF();
        m_slots.pop_back();
        shift += m_pitch;
    }
    for (std::size_t index = 0; index < m_slots.size(); ++index) {
        const Ref<RoleModel> hero = ViewClass_Fuben::DicRoles[party[index]].as<RoleModel>();
        m_slots[index]->x(m_slots[index]->x() + shift / 2);
        m_slots[index]->showRole(hero);
        if (hero && hero->isMainRole)
            showDanger(*hero);
    }
}

void Fuben_UI_RoleList::showDanger(const RoleModel& hero)
{
    auto& model = const_cast<RoleModel&>(hero);
    const double most = model.getMaxHP();
    if (most <= 0 || model.getFightNowHP() / most >= 0.25)
        return destroy(sprDanger);
    if (sprDanger)
        return;
    sprDanger = MySourceManager::getInstance()->getSprFromSwf("SWF_Fuben", "spr_危险");
    if (!sprDanger)
        return;
    sprDanger->x(Config::stageScaleInfo["屏幕w"].number() / 2);
    sprDanger->y(Config::stageScaleInfo["屏幕h"].number() / 2);
    Tool_Function::onTouchable(sprDanger, false, false);
    sprDanger->touchable(false);
    LayerGpuManager::instance->LayerTop->addChild(sprDanger);
}

// Taps

void Fuben_UI_RoleList::onHero(const Ref<RoleModel>& hero)
{
    const Value hp = hero->infoTemp["hp"];
    if (!hp.isAbsent() && hp.number() <= 0) {
        if (!m_revival)
            m_revival = make<Fuben_UI_FuhuoWin>(bind<&Fuben_UI_RoleList::onRevived>(this), hero);
        return;
    }
    for (std::size_t index = 0; index < m_slots.size(); ++index)
        if (m_slots[index]->nowRole == hero)
            return void(FunTap(index));
}

void Fuben_UI_RoleList::onRevived(bool isRevived)
{
    m_revival = nullptr;
    if (isRevived)
        onRefreshF();
}

// Changes after a fight

bool Fuben_UI_RoleList::checkExp() const
{
    bool hasStarted = false;
    for (const Ref<Fuben_UI_RoleList_One>& slot : m_slots) {
        const Function onEnd = hasStarted ? Function() : whileAlive(const_cast<Fuben_UI_RoleList*>(this), [] {
            MainManager::getInstence()->MEM->dispatchF("EXP经验动画结束");
        });
        hasStarted |= slot->checkExp(onEnd);
    }
    return hasStarted;
}

bool Fuben_UI_RoleList::checkLevelUp() const
{
    bool hasStarted = false;
    for (const Ref<Fuben_UI_RoleList_One>& slot : m_slots)
        hasStarted |= slot->checkLevelUp();
    return hasStarted;
}

void Fuben_UI_RoleList::onBuffHurtOne(const Ref<RoleModel>& hero, const Value& damage) const
{
    const auto slot = std::ranges::find_if(m_slots,
        [&](const Ref<Fuben_UI_RoleList_One>& one) { return one->nowRole && one->nowRole->NetID == hero->NetID; });
    if (slot == m_slots.end())
        return;
    const Ref<SwfSprite> wound = MySourceManager::getInstance()->getMcFromSwf("SWF_Fuben", "mc_Hurt流血");
    for (const Ref<DisplayObject>& effect : { Ref<DisplayObject>(make<Fuben_HurtHp>(damage)),
             wound ? Ref<DisplayObject>(make<TmpMovieClip>(wound)) : nullptr }) {
        if (!effect)
            continue;
        effect->x((*slot)->x());
        effect->y((*slot)->y());
        view->addChild(effect);
    }
}
