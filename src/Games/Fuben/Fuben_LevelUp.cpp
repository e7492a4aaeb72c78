#include "Games/Fuben/Fuben_LevelUp.h"

#include "Games/Fuben/Map/MAP_Role.h"
#include "Games/Fuben/ViewClass_Fuben.h"
#include "Games/Fuben/Windows/Fuben_UI.h"
#include "Games/Models/RoleModel.h"
#include "Games/Models/records.h"
#include "assets/MySourceManagerOne.h"
#include "shell/MyEventManagerOne.h"
#include "shell/SoundManagerMy.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/MyView/TmpMovieClip.h"

REFLECT(Fuben_LevelUp, Object, onCheckLevelUp, needCheckLevelUp);

Fuben_LevelUp::Fuben_LevelUp() = default;
Fuben_LevelUp::~Fuben_LevelUp() = default;

void Fuben_LevelUp::construct(ViewClass_Fuben* screen)
{
    m_screen = screen;
    m_events = make<MyEventManagerOne>();
}

void Fuben_LevelUp::destroyF()
{
    destroy(m_events);
    retire();
}

void Fuben_LevelUp::enterF()
{
    if ((needCheckLevelUp == Due || needCheckLevelUp == Levels) && m_screen->isFree())
        onCheckLevelUp();
}

void Fuben_LevelUp::onCheckLevelUp()
{
    if (!ViewClass_Fuben::mso)
        return;
    if (needCheckLevelUp == Due && m_screen->UI->roleList && m_screen->UI->roleList->checkExp()) {
        needCheckLevelUp = Experience;
        return m_events->addListenerF("EXP经验动画结束", bind<&Fuben_LevelUp::onExperienceShown>(this), {}, true);
    }
    if (needCheckLevelUp == Levels)
        showLevels();
    needCheckLevelUp = Nothing;
    m_screen->onCheckGuide();
}

void Fuben_LevelUp::showLevels() const
{
    bool hasRisen = false;
    for (const auto& [id, hero] : entriesOf(ViewClass_Fuben::DicRoles)) {
        const auto& model = *hero.as<RoleModel>();
        hasRisen |= model.isTemp_lvup;
        if (!model.isTemp_lvup || !model.isMainRole)
            continue;
        if (const Ref<SwfSprite> clip = ViewClass_Fuben::mso->getMcFromSwf("SWF_Fuben", "mc_升级动画2"))
            m_screen->RoleMain->addChild(make<TmpMovieClip>(clip));
    }
    if (hasRisen)
        SoundManagerMy::getInstance()->playSound("hero_lv_up");
    m_screen->UI->roleList->checkLevelUp();
}
