/*
 * Ties what is seen of a buff to its state: an icon with a counter, and looping clips before and
 * behind the holder. They are made once at the start, brought up to date by onCount when the
 * rounds change, and moved by enterF. When icons come or go, the figure is told to line up the
 * rest. onEnd reads the buff and the clips, so it must run before destroyF clears them.
 */
#include "Games/Fights/Stage/Fight_BuffPictures.h"

#include "Games/Fights/Fight_Role.h"
#include "Games/Fights/Stage/Fight_Figure.h"
#include "Games/Fights/Stage/ViewClass_FightMain.h"
#include "StaticDatas/SData_Buff.h"
#include "assets/MySourceManager.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(Fight_BuffPictures, Object, onCount, enterF);

void Fight_BuffPictures::construct(Fight_Buff* buff)
{
    m_buff = buff;
    if (buff->URL_Icon) {
        m_icon = make<Fight_BuffIcon>(buff);
        m_icon->onShowF();
    }
    if (buff->URL_Mc) {
        mcUp = loop(buff->URL_Mc, false);
        // The clip behind is made only together with the one in front.
        if (buff->URL_McG)
            mcG = loop(buff->URL_McG, true);
        setMcPosition();
    }
}

void Fight_BuffPictures::destroyF()
{
    retire();
    destroy(m_icon, mcUp, mcG);
    m_buff = nullptr;
}

Fight_BuffIcon* Fight_BuffPictures::iconOf(const Fight_Buff& buff)
{
    // The buff may have no pictures, or pictures of another kind; both give null.
    auto* pictures = dynamic_cast<Fight_BuffPictures*>(buff.pictures.get());
    return pictures ? pictures->m_icon.get() : nullptr;
}

// The result is measured upwards from the feet: for a RoleHeight of 120 it is 120 at the top, 60
// in the middle and 0 for any other place.
static double heightOf(const Fight_Role& role, const Text& place)
{
    return place == SData_Buff::TypeAniPosition_top.text()   ? role.RoleHeight
        : place == SData_Buff::TypeAniPosition_middle.text() ? role.RoleHeight / 2.0
                                                             : 0;
}

Ref<SwfSprite> Fight_BuffPictures::loop(const Text& name, bool isBehind) const
{
    const Ref<SwfSprite> clip = MySourceManager::getInstance()->getMcFromSwf("SWF_FightView", name);
    if (!clip)
        return nullptr;
    // Clips on camp 2 are mirrored, but those of a scene buff keep their direction.
    if (m_buff->Role->camp == 2 && !m_buff->isScence)
        clip->scaleX(-clip->scaleX());
    showCount(clip);
    ViewClass_FightMain::of(*m_buff->Role)->addLightMc(clip, isBehind);
    return clip;
}

void Fight_BuffPictures::showCount(const Ref<SwfSprite>& clip) const
{
    auto* player = dynamic_cast<SwfMovieClip*>(clip.get());
    if (!player)
        return;
    player->loop = true;
    const Text label = "R" + numberToString(m_buff->lastRounds);
    // A delayed buff jumps to the label of its remaining rounds, such as "R2" with two left.
    // Without such a label, a clip that already plays is left alone, so that a count does not
    // restart it.
    if (m_buff->TypeLast == SData_Buff::TypeLast_delay && player->hasLabel(label))
        player->gotoAndPlay(label);
    else if (!player->isPlay())
        player->play();
}

void Fight_BuffPictures::onCount()
{
    const bool isDead = m_buff->Role->isDead;
    // A buff that lasts forever keeps its icon even at 0 rounds or on a dead holder; it is only
    // hidden while he is dead.
    if (m_icon && (m_buff->lastRounds == 0 || isDead) && m_buff->TypeLast != SData_Buff::TypeLast_forever) {
        removeIcon();
    } else if (m_icon) {
        m_icon->visible(!isDead);
        m_icon->onShowF();
    }
    showCount(mcUp);
    showCount(mcG);
}

void Fight_BuffPictures::removeIcon()
{
    destroy(m_icon);
    // The others close the gap at the figure's next enterF, as onIcons merely sets a flag.
    m_buff->Role->figure->onIcons();
}

void Fight_BuffPictures::enterF()
{
    if (m_icon)
        m_icon->enterF();
    // Clips of a scene buff stay where they were first put.
    if (!m_buff->isScence)
        setMcPosition();
}

void Fight_BuffPictures::setMcPosition() const
{
    const Fight_Role& role = *m_buff->Role;
    for (const auto& [clip, place] : { std::pair(mcUp, m_buff->TypeAniPosition), { mcG, m_buff->TypeAniPositionG } })
        if (clip) {
            clip->x(role.Role_x);
            clip->y(role.Role_z - heightOf(role, place));
        }
}

void Fight_BuffPictures::onEnd()
{
    Fight_Role& role = *m_buff->Role;
    ViewClass_FightMain* view = ViewClass_FightMain::of(role);
    if (m_icon)
        role.figure->onIcons();
    // A closing clip plays only where a looping one was shown, at the same height.
    if (mcUp)
        view->playOnce({ .name = m_buff->URL_McEnd, .height = heightOf(role, m_buff->TypeAniPosition) }, role);
    if (mcG)
        view->playOnce(
            { .name = m_buff->URL_McGEnd, .height = heightOf(role, m_buff->TypeAniPositionG), .isBeneath = true },
            role);
}

// Needs no pictures object, so a buff without icon or clips can still show that it acts.
void Fight_BuffPictures::showAct(const Fight_Buff& buff)
{
    Fight_Role& role = *buff.Role;
    ViewClass_FightMain* view = ViewClass_FightMain::of(role);
    view->playOnce({ .name = buff.URL_生效Mc, .height = heightOf(role, buff.生效Mc位置) }, role);
    view->playOnce({ .name = buff.URL_生效McG, .height = heightOf(role, buff.生效Mc位置G), .isBeneath = true }, role);
}
