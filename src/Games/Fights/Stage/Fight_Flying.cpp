/*
 * Holds what flying objects share: begin finds the skill, its user and the view, takeClip loads
 * the picture, and dispose lets go of them all.
 */
#include "Games/Fights/Stage/Fight_Flying.h"

#include "Games/Fights/Stage/ViewClass_FightMain.h"
#include "assets/MySourceManager.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(Fight_Flying, Sprite, enterF, end);

void Fight_Flying::begin(const Value& skill)
{
    touchable(false);
    // Keeps the object as given, which may be a script's, beside its compiled part.
    m_made = Ref<Object>(skill.object());
    m_skill = compiled(m_made);
    m_user = m_skill->Role;
    m_view = ViewClass_FightMain::of(*m_user);
}

bool Fight_Flying::takeClip(const Text& library, const Text& name)
{
    m_clip = MyMC::onNewByMc(MySourceManager::getInstance()->getMcFromSwf(library, name));
    if (m_clip)
        addChild(m_clip);
    return static_cast<bool>(m_clip);
}

void Fight_Flying::dispose()
{
    const Ref<Fight_Flying> kept = this;
    end = true;
    destroy(m_clip);
    m_made = nullptr;
    m_skill = nullptr;
    m_user = nullptr;
    m_view = nullptr;
    Sprite::dispose();
    retire();
}
