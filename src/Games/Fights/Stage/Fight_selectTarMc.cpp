#include "Games/Fights/Stage/Fight_selectTarMc.h"

#include "Games/Fights/Fight.h"
#include "assets/MySourceManager.h"
#include "object/statics.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(Fight_selectTarMc, Object, clearF, ArrMc, firstTar, firstSlot, tars);

static const Statics statics(Lifetime::Restart, Fight_selectTarMc::ArrMc);

void Fight_selectTarMc::construct(const Ref<List>& slots, int camp, Fight_Action_SkillDefault* skill)
{
    firstSlot = slots->at(0).integer();
    for (const Value& slot : slots->items) {
        const Ref<Fight_Role> one = skill->Role->fight->getRoleByPostion(slot.integer(), camp);
        if (!one)
            continue;
        if (firstTar < 0)
            firstTar = one->Position;
        if (one->isDead)
            continue;
        tars->add(one);
        mark(*one, skill->isAttack());
    }
}

void Fight_selectTarMc::mark(const Fight_Role& one, bool isAttack)
{
    if (!ArrMc->at(one.Position).isAbsent())
        return;
    const Ref<SwfSprite> marker
        = MySourceManager::getInstance()->getMcFromSwf("SWF_FightView", isAttack ? "mc_目标" : "mc_目标恢复");
    if (!marker)
        return;
    marker->x(one.Role_x);
    marker->y(one.Role_z - one.RoleHeight / 2.0);
    if (auto* clip = dynamic_cast<SwfMovieClip*>(marker.get()))
        clip->gotoAndStop("未选择");
    ArrMc->put(one.Position, marker);
}

void Fight_selectTarMc::clearF() { Tool_ObjUtils::destroyF_One(std::exchange(ArrMc, list())); }
