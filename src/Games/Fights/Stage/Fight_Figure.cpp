/*
 * Puts a fighter's state on the screen and steps his animation. The figure can exist before it has
 * a place: until place has given it a sprite, show, follow and enterF do nothing. Then show
 * chooses the clip or skeleton label, actions advance it through step or stepTo, and follow copies
 * the fighter's position. enterF handles what surrounds him, lining up the buff icons and letting
 * queued buffs show themselves in turn.
 */
#include "Games/Fights/Stage/Fight_Figure.h"

#include "Games/Fights/Fight_Role.h"
#include "Games/Fights/Stage/Fight_BuffPictures.h"
#include "Games/Fights/Stage/Fight_Drops.h"
#include "Games/Fights/fight_words.h"
#include "Games/Models/figure_library.h"
#include "Games/Models/records.h"
#include "StaticDatas/SData_Buff.h"
#include "assets/MySourceManager.h"
#include "object/random.h"
#include "shell/Tool_Function.h"
#include "shell/Tool_ObjUtils.h"
#include "shell/warn.h"
#include "ui/MyView/MyMouseEventGpu.h"
#include "ui/MyView/MyQMovieClip.h"

REFLECT(Fight_Figure, FightFigure, addMouseEvent, Role, roleMC, nowMcLink, McHp);

static constexpr int framesBetweenActs = 15;

Fight_Figure::Fight_Figure() = default;
Fight_Figure::~Fight_Figure() = default;

Fight_Figure* Fight_Figure::of(const Fight_Role& role) { return dynamic_cast<Fight_Figure*>(role.figure.get()); }

// Makes the figure on the first call and gives the same one afterwards.
Fight_Figure& Fight_Figure::madeFor(Fight_Role& role)
{
    if (!of(role))
        role.figure = make<Fight_Figure>(&role);
    return *of(role);
}

void Fight_Figure::construct(Fight_Role* role) { m_role = role; }

void Fight_Figure::destroyF()
{
    retire();
    m_acting.clear();
    destroy(m_touch, McHp, m_drops);
    // The clips belong to dicMCs and are destroyed from there, so this reference is dropped first.
    roleMC = nullptr;
    for (auto& [name, clip] : std::exchange(dicMCs, {}))
        Tool_ObjUtils::destroyF_One(clip);
    destroy(Role);
    m_role = nullptr;
}

void Fight_Figure::place(const Ref<SwfSprite>& sprite)
{
    Role = sprite;
    Role->removeChildren(0, -1, true); // What the layout needs to place it.
    // The layout decides where the fighter stands; from then on follow moves the sprite after
    // these values.
    m_role->Role_x = Role->x();
    m_role->Role_z = Role->y();
}

void Fight_Figure::addMouseEvent(const Function& fun)
{
    // Only the first handler counts, and it needs the sprite from place.
    if (!Role || m_touch)
        return;
    m_touch = make<MyMouseEventGpu>(Role);
    m_touch->setValue("点击", whileAlive(this, [this, fun] { fun(m_role); }));
}

// The clip that shows

void Fight_Figure::show(const Text& url, const Text& library)
{
    if (!Role)
        return;
    nowMcLink = url;
    const bool isSkeleton = !m_role->get属性(attr::skel, false).isAbsent();
    if (!isSkeleton) {
        // A clip is looked up once by its name. A failed search is stored as null too and is not
        // repeated.
        const auto [clip, isNew] = dicMCs.try_emplace(url.string());
        if (isNew)
            clip->second = makeClip(library ? library : "SWF_FightView", url);
        wear(clip->second);
    } else if (!roleMC) {
        wear(makeSkeleton());
    }
    if (!roleMC)
        return warn({ "没有找到RID=" + numberToString(m_role->RoleID) + "：" + url });
    if (auto* skeleton = dynamic_cast<MyQMovieClip*>(roleMC->MC.get()))
        skeleton->gotoAndStopLable(url);
    // The clip must not run by itself, because the actions advance it.
    roleMC->stop();
}

void Fight_Figure::rebuild()
{
    // For a skeleton this makes show build a new one, which picks up a changed 变身 or 缩放, at the
    // label shown last.
    destroy(roleMC);
    show(nowMcLink, nullptr);
}

Ref<MyMC> Fight_Figure::makeSkeleton() const
{
    // While 变身 is above 0, the first entry of skel资源 serves as both library and symbol.
    const Value changed = m_role->value(attr::变身) > 0 ? m_role->row()["skel资源"][0] : Value();
    const Text library = changed.isAbsent() ? figureLibrary(m_role->RoleID) : changed.text();
    const Text symbol = changed.isAbsent() ? m_role->get属性(attr::skel).text() : library;
    const Ref<SwfSprite> clip = MySourceManager::getInstance()->getMcFromSwf(library, symbol);
    const double scale = m_role->get属性(attr::缩放).number();
    // A scale of 0 or less leaves the clip at its own size.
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
        // Clips are kept for later, so the old one is rewound and starts from the beginning when
        // it is worn again.
        roleMC->gotoAndStop(0);
        roleMC->removeFromParent();
    }
    roleMC = clip;
    if (!roleMC)
        return;
    Tool_Function::onTouchable(roleMC);
    // Index 0 keeps the figure beneath whatever else the sprite holds.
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
    // Role_y is the height above the ground: with Role_z 300 and Role_y 40 he is drawn at 260.
    Role->y(m_role->Role_z - m_role->Role_y);
}

void Fight_Figure::hide()
{
    if (Role)
        Role->visible(false);
}

// Drops and buffs around him

void Fight_Figure::showDrops(const Value& things)
{
    if (!things.as<List>() || things.as<List>()->length() == 0 || !Role || !Role->parent())
        return;
    m_drops = make<Sprite>();
    m_drops->x(Role->x() - 10);
    m_drops->y(Role->y() - 50);
    // Taking the fighter's own index puts the drops directly behind him.
    Role->parent()->addChildAt(m_drops, Role->parent()->getChildIndex(Role));
    int line = 0;
    // Start and hop height vary a little so that things spread out, and the growing line keeps
    // their names from covering each other.
    for (const auto& [index, thing] : entriesOf(things))
        m_drops->addChild(
            make<Fight_Drops>(thing.to<Ref<GameObjectModel>>(), Random::below(20), 20 + Random::below(20), line++));
}

void Fight_Figure::enterF()
{
    if (!Role)
        return;
    // However many icons changed since the last frame, they are lined up once.
    if (std::exchange(m_hasNewIcons, false))
        lineUpIcons();
    // After a buff has shown itself, the next one follows on the fifteenth call. If the pause has
    // already run out, a new buff shows at once.
    if (--m_rest > 0 || m_acting.empty())
        return;
    const Ref<Fight_Buff> buff = m_acting.front();
    m_acting.pop_front();
    buff->onShowActAni();
    m_rest = framesBetweenActs;
}

void Fight_Figure::lineUpIcons() const
{
    constexpr int gap = 2;
    std::vector<Fight_BuffIcon*> icons;
    for (const Made<Fight_Buff>& buff : m_role->buffs)
        if (Fight_BuffIcon* icon = Fight_BuffPictures::iconOf(*compiled(buff)))
            icons.push_back(icon);
    // The gap after the last icon is taken off again. With icons 20 wide, three of them take 3 *
    // 22 - 2 = 64 and start at -32, -10 and 12, which centres the row.
    const int width = static_cast<int>(icons.size()) * (SData_Buff::WidthIcon + gap) - gap;
    for (std::size_t index = 0; index < icons.size(); ++index)
        icons[index]->setXY(
            -width / 2 + static_cast<int>(index) * (SData_Buff::WidthIcon + gap), -m_role->RoleHeight - 32);
}
