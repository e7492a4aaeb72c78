#include "Games/Fights/ViewClass_FightMain.h"

#include "Games/Fights/Fight_Action_Skill_Lighting.h"
#include "Games/Fights/Fight_BuffPictures.h"
#include "Games/Fights/Fight_Figure.h"
#include "Games/Fights/Fight_Result.h"
#include "Games/Fights/Fight_RoleInfo.h"
#include "Games/Fights/Fight_SceneInfo.h"
#include "Games/Fights/Fight_roundsActionList.h"
#include "Games/Fights/fight_words.h"
#include "Games/Models/PlayerMain.h"
#include "Games/Models/records.h"
#include "Games/Models/views/GuideModel.h"
#include "Games/Models/views/InfoWindow_Role.h"
#include "StaticDatas/tables.h"
#include "assets/MySourceManagerOne.h"
#include "object/date.h"
#include "shell/Config.h"
#include "shell/MyLocalStorage.h"
#include "shell/MySoundManagerOne.h"
#include "shell/Tool_Function.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/MyView/LayerGpuManager.h"
#include "ui/MyView/TmpMovieClip.h"
#include "ui/Tools/Tool_ViewFit.h"

#include <numbers>

REFLECT(ViewClass_FightMain, GameWindow, addLightMc, addHurtMc, addFlyObject, readonly(Dic_roles), readonly(Arr_flyObj),
    readonly(Arr_scenceBuff), addScenceBuff, getRoleByPostion, getFrontPos, getMiddlePos, getBackPos, onCheckScenceBuff,
    onNowRoleEndF, onWantEscapeF, onCheckGuide, onGuideBack, fight, middleXYLeft, middleXYRight);

static constexpr const char* library = "SWF_FightView";

ViewClass_FightMain::ViewClass_FightMain() = default;
ViewClass_FightMain::~ViewClass_FightMain() = default;

void ViewClass_FightMain::construct(const Value& info)
{
    reportAs("战斗");
    fight->fightInfo = info;
    LayerGpuManager::instance->LayerView->addChild(this);
    m_sounds = own(make<MySoundManagerOne>());
    load();
}

static Text sceneryOf(const Value& mission) // 1203 lies on the second floor.
{
    const int floor = mission.integer() / 100 % 10;
    return "SWF_FightBack" + numberToString(std::clamp(floor, 1, 5));
}

Text ViewClass_FightMain::music() const
{
    const Value own = fight->fightInfo["音乐"]; // A legend has one.
    return own.isText() ? own.text() : "bgm_battle";
}

// The dungeon has loaded most of it, and holds it.
void ViewClass_FightMain::load()
{
    const Ref<List> entries
        = list({ list({ library, "swf" }), list({ "SWF_IconSkill", "swf" }), list({ "SWF_IconHead", "swf" }),
            list({ sceneryOf(fight->fightInfo["副本ID"]), "swf" }), list({ music(), "mp3" }) });
    const auto add = [&](const Text& name, const char* kind) {
        for (const Value& entry : entries->items)
            if (entry[0] == name)
                return;
        entries->add(kind == std::string_view("qmc") ? list({ name, kind, name }) : list({ name, kind }));
    };
    for (const auto& [index, fighter] : entriesOf(fight->fightInfo["role"])) {
        const Value figure = SData_Faces::getInstance()->Dic[fighter["RoleID"]];
        if (figure.isAbsent())
            continue;
        add("Role" + fighter["RoleID"].toText(), figure["skel"].isAbsent() ? "swf" : "qmc");
        for (const auto& [place, name] : entriesOf(figure["swf资源"]))
            add(name.text(), "swf");
        for (const auto& [place, name] : entriesOf(figure["skel资源"]))
            add(name.text(), "qmc");
    }
    wait(true);
    own(make<MySourceManagerOne>())->addSource(entries, whileAlive(this, [this] {
        wait(false);
        if (!show(library, "spr_View", Tool_ViewFit::onViewFitF))
            return leave();
        onOpen();
    }));
}

void ViewClass_FightMain::dispose()
{
    const Ref<ViewClass_FightMain> kept = this;
    const bool wasOpen = !isRetired();
    if (const Ref<PlayerMain> player = PlayerMain::instance; player && player->nowAssis && view)
        player->nowAssis->destroyF(); // Only what shows of him.
    destroy(fight, m_result, winRoleInfo);
    for (const Ref<Fight_Flying>& one : std::exchange(m_flying, {}))
        one->dispose();
    for (const Made<FIght_HurtHp>& one : std::exchange(Arr_hurtHp, {}))
        one.call<&FIght_HurtHp::destroyF>();
    nowRoleInfo = nullptr;
    sceneInfo = nullptr;
    mcActList = nullptr;
    destroy(nowRoleLight);
    GameWindow::dispose();
    Config::clearErrorMessage();
    if (wasOpen && MainManager::_instence)
        MainManager::_instence->MEM->dispatchF("Fight_离开");
}

// Setting up

void ViewClass_FightMain::onOpen()
{
    m_sounds->playBackMusic(music());
    showScenery();
    sceneInfo = own(make<Fight_SceneInfo>(view->getSprite("_回合")));
    nowRoleInfo = Tool_Function::onNewClass("Fight_RoleInfo", { view->getSprite("_roleInfo"), this });
    own(nowRoleInfo.object());
    if (const Ref<SwfSprite> god = view->getSprite("古神")) {
        if (const Ref<AssistanceModel> assistant = PlayerMain::getInstance()->nowAssis)
            assistant->setSprite(god, bind<&ViewClass_FightMain::onGodsSkill>(this));
        else
            god->visible(false);
    }
    if (const Ref<SwfSprite> left = view->getSprite("role3"))
        middleXYLeft = { left->x(), left->y() };
    if (const Ref<SwfSprite> right = view->getSprite("erole3"))
        middleXYRight = { right->x(), right->y() };
    const auto* fighters = fight->fightInfo["role"].as<List>();
    const int count = fighters ? fighters->length() : 0;
    mcActList = own(make<Fight_roundsActionList>(view->getSprite("_行动顺序"), count));
    nowRoleLight = MySourceManager::getInstance()->getMcFromSwf(library, "mc_当前角色");
    const Value pace = PlayerMain::getInstance()->DicFPS[count];
    Fight_Role::stopStandAni = pace.isNumber() ? pace.integer() : 0;
    fight->onReport = bind<Fight_Action_SkillDefault, &Fight_Action_SkillDefault::sendNetFightInfo>();
    fight->start(*this);
    if (nowRoleLight) {
        nowRoleLight->touchable(false);
        nowRoleLight->visible(false);
        view->addChild(nowRoleLight);
    }
    own(make<MainManagerOne>())->addEnterFrameFun(bind<&ViewClass_FightMain::enterF>(this));
}

void ViewClass_FightMain::showScenery()
{
    const Ref<SwfSprite> back
        = MySourceManager::getInstance()->getSprFromSwf(sceneryOf(fight->fightInfo["副本ID"]), "spr_Back");
    if (!back)
        return;
    Tool_ViewFit::onViewFitF(back);
    addChildAt(back, 0);
}

bool ViewClass_FightMain::place(Fight_Role& role)
{
    const Ref<SwfSprite> sprite = view->getSprite((role.camp == 1 ? "role" : "erole") + numberToString(role.Position));
    if (!sprite)
        return false;
    if (!role.figure)
        role.figure = make<Fight_Figure>(&role);
    Fight_Figure& figure = *role.figure;
    figure.place(sprite);
    figure.addMouseEvent(bind<&ViewClass_FightMain::onRoleTapped>(this));
    const Made<Sprite> bar = Tool_Function::onNewClass("Fight_RoleHPMc", { &role });
    figure.McHp = bar;
    if (!bar)
        return true;
    const Ref<DisplayObject> shown = figure.McHp.to<Ref<DisplayObject>>();
    shown->x(role.Role_x);
    shown->y(role.Role_z);
    addLightMc(shown);
    return true;
}

// Frames

void ViewClass_FightMain::enterF()
{
    if (!Config::Active || !fight)
        return;
    measure();
    fight->enterF();
}

// Who stands nearer hides who stands behind, and nobody hides who is acting.
void ViewClass_FightMain::sortFigures()
{
    std::vector<Fight_Role*> order;
    for (const Ref<Fight_Role>& role : fight->fighters())
        if (role->figure && role->figure->Role)
            order.push_back(role.get());
    const auto depth = [&](const Fight_Role* role) {
        return std::tuple(role == fight->nowRole.get() && !fight->isWaitingSelect, role->Role_z, role->Position);
    };
    std::ranges::sort(order, {}, depth);
    if (order == m_order)
        return;
    std::vector<int> places;
    for (const Fight_Role* role : order)
        places.push_back(view->getChildIndex(role->figure->Role));
    std::ranges::sort(places);
    for (std::size_t index = 0; index < order.size(); ++index)
        view->setChildIndex(order[index]->figure->Role, places[index]);
    m_order = std::move(order);
}

// The ground trembles under a critical hit.
void ViewClass_FightMain::shake()
{
    constexpr double reach[] = { 0, 1, -2, 3, -4, 5, -6, 7 };
    if (m_shaking > 0)
        view->y(reach[--m_shaking]);
}

void ViewClass_FightMain::onFrame()
{
    shake();
    sortFigures();
    for (const Ref<Fight_Role>& role : fight->fighters())
        if (role->figure)
            role->figure->enterF();
    for (const Made<FIght_HurtHp>& number : Arr_hurtHp)
        number.call<&FIght_HurtHp::enterF>();
    std::erase_if(Arr_hurtHp, [](const Made<FIght_HurtHp>& number) { return compiled(number)->end; });
    for (const Ref<Fight_Flying>& one : std::vector(m_flying))
        one->enterF();
    if (!m_flying.empty() && std::erase_if(m_flying, [](const Ref<Fight_Flying>& one) { return one->end; })
        && m_flying.empty())
        MainManager::getInstence()->MEM->dispatchF("飞行全部结束");
}

// A slow device lets the fighters stand still: first the enemies, then everybody.
void ViewClass_FightMain::measure()
{
    constexpr int frames = 30;
    const Value paces = PlayerMain::getInstance()->DicFPS;
    const int count = static_cast<int>(fight->fighters().size());
    if (!paces[count].isAbsent())
        return;
    if (++countSec == 0)
        lastMS = Date::now();
    if (countSec < frames)
        return;
    const double fps = 1000 / ((Date::now() - lastMS) / frames);
    Config::Log({ numberToString(count) + "人下帧频：" + numberToString(fps) });
    Fight_Role::stopStandAni = fps < 15 ? 2 : fps < 20 ? 1 : 0;
    paces.set(count, Fight_Role::stopStandAni > 0 ? Value(Fight_Role::stopStandAni) : Value(true));
    MyLocalStorage::setF("fps控制", paces);
}

// What lies over and under the fighters

void ViewClass_FightMain::addLightMc(const Value& display, bool isG)
{
    if (display.isAbsent() || !view)
        return;
    const Ref<DisplayObject> shown = display.to<Ref<DisplayObject>>();
    if (isG)
        return void(view->addChildAt(shown, 0));
    view->addChild(shown);
    for (const Made<FIght_HurtHp>& number : Arr_hurtHp) // Which stay readable.
        view->addChild(compiled(number));
}

void ViewClass_FightMain::addHurtMc(const Value& number)
{
    const Made<FIght_HurtHp> made = Ref<Object>(number.object());
    if (!made)
        return;
    for (const Made<FIght_HurtHp>& other : Arr_hurtHp)
        compiled(made)->keepOff(*compiled(other));
    addLightMc(number);
    if (!compiled(made)->end)
        Arr_hurtHp.push_back(made);
}

void ViewClass_FightMain::addFlyObject(const Ref<Fight_Flying>& fly, bool isG)
{
    addLightMc(fly, isG);
    m_flying.push_back(fly);
}

Ref<List> ViewClass_FightMain::Arr_flyObj() const
{
    const Ref<List> all = list();
    for (const Ref<Fight_Flying>& one : m_flying)
        all->add(one);
    return all;
}

void ViewClass_FightMain::playOnce(
    const Text& from, const Text& name, const Fight_Role& at, double height, bool isG, bool isMirrored)
{
    const Ref<SwfSprite> clip
        = name ? MySourceManager::getInstance()->getMcFromSwf(from ? from : library, name) : nullptr;
    if (!clip)
        return;
    if (auto* player = dynamic_cast<SwfMovieClip*>(clip.get()))
        player->fps(30);
    const Ref<TmpMovieClip> shown = make<TmpMovieClip>(clip);
    shown->touchable(false);
    shown->scaleX(isMirrored ? -1 : 1);
    shown->x(at.Role_x);
    shown->y(at.Role_z - height);
    addLightMc(shown, isG);
}

void ViewClass_FightMain::onRoleTapped(Fight_Role* role)
{
    if (nowRoleInfo.call<&Fight_RoleInfo::isSelecting>() || !role->rm)
        return;
    destroy(winRoleInfo);
    if (role->rm->infoTemp.isAbsent())
        role->rm->infoTemp = record();
    role->rm->infoTemp.set("hp", role->value(attr::hp));
    role->rm->infoTemp.set("hpMax", role->value(attr::hpMax));
    winRoleInfo = make<InfoWindow_Role>(nullptr, role->rm);
}

// The course of the fight

void ViewClass_FightMain::onRound(int round)
{
    Config::Log({ "当前回合：" + numberToString(round) });
    sceneInfo->onNewRoundF(round);
}

int ViewClass_FightMain::showOrder(bool isNewRound)
{
    if (!isNewRound)
        return mcActList->onNextF(fight->order());
    mcActList->onNewRoundsF(fight->order());
    return 0;
}

void ViewClass_FightMain::onTurn(Fight_Role* role)
{
    if (!role)
        nowRoleInfo.call<&Fight_RoleInfo::setRole>(nullptr);
    if (!nowRoleLight)
        return;
    nowRoleLight->visible(role);
    if (!role)
        return;
    nowRoleLight->x(role->Role_x);
    nowRoleLight->y(role->Role_z - role->RoleHeight);
    view->addChild(nowRoleLight);
}

void ViewClass_FightMain::choose(Fight_Role& hero)
{
    nowRoleInfo.call<&Fight_RoleInfo::setRole>(&hero);
    nowRoleInfo.call<&Fight_RoleInfo::onStartSelectF>();
    if (onCheckGuide())
        nowRoleInfo.set("busy", true);
}

// The ancient god acts through the hero whose turn it is: with his hand, and at the cost of his turn.
void ViewClass_FightMain::onGodsSkill()
{
    const Ref<AssistanceModel> god = PlayerMain::getInstance()->nowAssis;
    const Ref<Fight_Role> hero = fight->nowRole;
    if (!fight->isWaitingSelect || !hero || hero->AI || nowRoleInfo.get("busy"))
        return;
    const Made<Fight_Action_SkillDefault> skill = hero->addSkillF(record({ { "id", god->sid }, { "lv", god->slv } }));
    if (!skill)
        return;
    const Ref<Fight_Action_SkillDefault> known = compiled(skill);
    if (!hero->skills.empty()) // His body knows no motion of its own for it.
        known->url = compiled(hero->skills.front())->url;
    const Ref<List> targets = list();
    const Ref<List> areas = skill.call<&Fight_Action_SkillDefault::getCanAtkArea>();
    for (const auto& [index, slot] : entriesOf(areas->at(0)))
        if (const Ref<Fight_Role> one = fight->getRoleByPostion(slot.integer(), known->isAttack() ? 2 : 1);
            one && !one->isDead)
            targets->add(one);
    MainManager::getInstence()->MEM->dispatchF(
        "Fight_选择技能", record({ { "技能", skill }, { "范围", targets }, { "点击", 0 } }));
}

void ViewClass_FightMain::onChosen()
{
    nowRoleInfo.call<&Fight_RoleInfo::onAtkF>();
    nowRoleInfo.set("visible", false);
    if (nowRoleLight)
        nowRoleLight->visible(false);
}

void ViewClass_FightMain::say(const Text& text) { sceneInfo->onShowSkillName(text); }

void ViewClass_FightMain::onEnd()
{
    m_result = make<Fight_Result>(fight, whileAlive(this, [this] {
        const Ref<Fight_Result> result = std::exchange(m_result, nullptr);
        dispose();
        result->leadBack();
        result->destroyF();
    }));
}

bool ViewClass_FightMain::onCheckGuide()
{
    if (GuideModel::instance)
        return true;
    const Value steps = SData_Guide::getInstance()->Dic;
    const Value& positions = PlayerMain::getInstance()->guidePosition;
    if (const Value next = steps[positions["主线"]]; next.isNumber())
        positions.set("主线", next);
    if (positions["主线"] != 3)
        return false;
    make<GuideModel>(this, "主线", steps[3]["战斗"]);
    return true;
}

void ViewClass_FightMain::onGuideBack(const Value&) { nowRoleInfo.set("busy", false); }

// Fighters

void ViewClass_FightMain::onHp(Fight_Role& role)
{
    if (role.figure && !role.figure->McHp.isAbsent())
        role.figure->McHp.call("onShowF", {});
}

void ViewClass_FightMain::onDeath(Fight_Role& role, bool needDrop)
{
    if (!role.figure || role.figure->isHidden())
        return;
    destroy(role.figure->McHp);
    needDrop ? role.figure->showDrops(role.drop) : role.figure->hide();
}

void ViewClass_FightMain::showNumber(Fight_Role& role, const Value& value)
{
    if (!value["暴击"].isAbsent())
        m_shaking = 8;
    if (role.figure)
        addHurtMc(Tool_Function::onNewClass("FIght_HurtHp", { value, &role }));
}

// Buffs

static Fight_BuffPictures* picturesOf(const Fight_Buff& buff)
{
    return static_cast<Fight_BuffPictures*>(buff.pictures.get());
}

void ViewClass_FightMain::onBuff(Fight_Buff& buff)
{
    if (!buff.Role->figure) // He gets buffs before he has a place.
        buff.Role->figure = make<Fight_Figure>(buff.Role);
    if (buff.URL_Icon || buff.URL_Mc)
        buff.pictures = make<Fight_BuffPictures>(&buff);
    buff.Role->figure->hasNewIcons = true;
}

void ViewClass_FightMain::onBuffFrame(Fight_Buff& buff)
{
    if (buff.pictures)
        picturesOf(buff)->enterF();
}

void ViewClass_FightMain::onBuffCount(Fight_Buff& buff)
{
    if (buff.pictures)
        picturesOf(buff)->onCount();
}

void ViewClass_FightMain::onBuffAct(Fight_Buff& buff) { Fight_BuffPictures::showAct(buff); }

void ViewClass_FightMain::onBuffEnd(Fight_Buff& buff)
{
    if (buff.pictures && view)
        picturesOf(buff)->onEnd();
}

bool ViewClass_FightMain::explode(Fight_Buff& buff)
{
    buff.mcBoom = MyMC::onNewByMc(MySourceManager::getInstance()->getMcFromSwf(buff.boomSwf, buff.boomUrl));
    if (!buff.mcBoom)
        return true; // What can't be seen hurts nobody, and is over in the next frame.
    buff.mcBoom->touchable(false);
    buff.mcBoom->x(buff.Role->Role_x);
    buff.mcBoom->y(buff.Role->Role_z);
    addLightMc(buff.mcBoom);
    return true;
}

// Skills

void ViewClass_FightMain::onSkillStart(Fight_Action_SkillDefault& skill)
{
    const Fight_Role& user = *skill.Role;
    if (!skill.swfSelf)
        return;
    playOnce(skill.swfSelf, skill.urlSelf, user, 0, false, user.camp == 2);
    playOnce(skill.swfSelf, skill.urlSelfG, user, 0, true, user.camp == 2);
}

void ViewClass_FightMain::onStruck(Fight_Action_SkillDefault& skill, Fight_Role& target)
{
    playOnce(skill.swfHitLight, skill.urlHitLight, target, target.RoleHeight / 2.0, false, target.camp == 1);
}

void ViewClass_FightMain::playSound(const Text& name) { m_sounds->playSound(name); }

bool ViewClass_FightMain::fly(Fight_Action_SkillDefault& skill, Fight_Role& target)
{
    return static_cast<bool>(Tool_Function::onNewClass("Fight_FlyObject", { skill.self(), &target }));
}

bool ViewClass_FightMain::playEffect(Fight_Action_SkillDefault& skill, const Value& targets)
{
    return static_cast<bool>(Tool_Function::onNewClass("Fight_SkillAni", { skill.self(), targets }));
}

void ViewClass_FightMain::onLeap(Fight_Action_Skill_Lighting& skill, Fight_Role& target)
{
    const Ref<MySourceManager> assets = MySourceManager::getInstance();
    const Text from = skill.Dic_Values["swf"].text();
    const Ref<SwfSprite> ball = assets->getMcFromSwf(from, skill.Dic_Values["url2"].text());
    skill.Arr_mcBall->put(skill.indexTar, ball);
    if (!ball)
        return;
    ball->touchable(false);
    ball->x(target.Role_x);
    ball->y(target.Role_z - target.RoleHeight / 2.0);
    const Ref<SwfSprite> before = skill.Arr_mcBall->at(skill.indexTar - 1).as<SwfMovieClip>();
    const Ref<SwfSprite> bolt = before ? assets->getMcFromSwf(from, skill.Dic_Values["url1"].text()) : nullptr;
    if (bolt) {
        const Point start{ before->x(), before->y() }, end{ ball->x(), ball->y() };
        bolt->touchable(false);
        addLightMc(bolt);
        addLightMc(before);
        bolt->x(start.x);
        bolt->y(start.y);
        bolt->width(Tool_Function::onGetLengthBetweenPoint(start, end));
        bolt->rotation((Tool_Function::onGetAngleBetweenPoint(start, end) - 90) * std::numbers::pi / 180);
        skill.Arr_mcLine->put(skill.indexTar, bolt);
    }
    addLightMc(ball);
}
