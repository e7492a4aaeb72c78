/*
 * Puts a role's body on the fight stage: Role is the sprite that places it, and roleMC is the clip
 * worn inside. show chooses between a skeleton, kept and switched by label, and a separate clip
 * for each link; step and stepTo move its frames, and follow copies the role's position. After
 * destroyF both sprites are gone, which the guards rely on.
 */
#include "Games/Fights/Fight_Figure.h"

#include "Games/Fights/Fight_Role.h"
#include "Games/Fights/fight_words.h"
#include "assets/MySourceManager.h"
#include "shell/Tool_Function.h"
#include "shell/Tool_ObjUtils.h"
#include "shell/warn.h"

REFLECT(Fight_Figure, Object, show, rebuild, step, stepTo, readonly(frame), readonly(frames), readonly(isComplete),
    follow, hide, Role, roleMC, nowMcLink);

void Fight_Figure::construct(Fight_Role* role, const Ref<SwfSprite>& place)
{
    m_role = role;
    Role = place;
}

void Fight_Figure::destroyF()
{
    retire();
    roleMC = nullptr;
    for (auto& [name, clip] : std::exchange(dicMCs, {}))
        Tool_ObjUtils::destroyF_One(clip);
    destroy(Role);
    m_role = nullptr;
}

void Fight_Figure::show(const Text& url, const Text& library)
{
    if (!Role)
        return;
    nowMcLink = url;
    const bool isSkeleton = !m_role->get属性(attr::skel, false).isAbsent();
    // A skeleton is built once and then reused, while a plain clip is made anew for each link.
    if (!isSkeleton || !roleMC)
        wear(isSkeleton ? makeSkeleton() : makeClip(library ? library : "SWF_FightView", url));
    if (!roleMC)
        return warn({ "没有找到RID=" + numberToString(m_role->RoleID) + "：" + url });
    if (isSkeleton)
        dynamic_cast<ISwfClip&>(*roleMC->MC).gotoAndStop(url);
    roleMC->stop();
}

void Fight_Figure::rebuild()
{
    // Undressing first makes show build the skeleton again, which picks up a changed 变身.
    wear(nullptr);
    for (auto& [name, clip] : std::exchange(dicMCs, {}))
        Tool_ObjUtils::destroyF_One(clip);
    show(nowMcLink, nullptr);
}

Ref<MyMC> Fight_Figure::makeSkeleton() const
{
    // While 变身 is above 0, the first entry of skel资源 names both library and symbol; if absent, the
    // role's usual ones serve.
    const Value changed = m_role->value(attr::变身) > 0 ? m_role->row()["skel资源"][0] : Value();
    const Text library = changed.isAbsent() ? "Role" + numberToString(m_role->RoleID) : changed.text();
    const Text symbol = changed.isAbsent() ? m_role->get属性(attr::skel).text() : library;
    const Ref<SwfSprite> clip = MySourceManager::getInstance()->getMcFromSwf(library, symbol);
    const double scale = m_role->get属性(attr::缩放).number();
    if (clip && scale > 0) {
        clip->scaleX(scale);
        clip->scaleY(scale);
    }
    return MyMC::onNewByMc(clip);
}

Ref<MyMC> Fight_Figure::makeClip(const Text& library, const Text& url) const
{
    return MyMC::onNewByMc(MySourceManager::getInstance()->getMcFromSwf(library, url));
}

void Fight_Figure::wear(const Ref<MyMC>& clip)
{
    if (roleMC) {
        roleMC->gotoAndStop(0);
        roleMC->removeFromParent();
    }
    roleMC = clip;
    if (!roleMC)
        return;
    Tool_Function::onTouchable(roleMC);
    // Index 0 keeps the body beneath whatever else the sprite holds.
    Role->addChildAt(roleMC, 0);
}

void Fight_Figure::step(bool loops)
{
    if (!roleMC)
        return;
    roleMC->loop(loops);
    roleMC->enterPlayF();
}

void Fight_Figure::stepTo(int frame)
{
    if (roleMC)
        roleMC->gotoF(frame);
}

void Fight_Figure::follow()
{
    if (!Role)
        return;
    Role->x(m_role->Role_x);
    // Height lifts the figure up the screen: Role_z 300 and Role_y 40 give 260.
    Role->y(m_role->Role_z - m_role->Role_y);
}

void Fight_Figure::hide()
{
    if (Role)
        Role->visible(false);
}
