#include "engine/sprites/SpriteLabels.h"

#include "display/stage.h"
#include "display/tween.h"
#include "engine/base/QSetTimeout.h"
#include "engine/sprites/QGameSprite.h"
#include "object/random.h"
#include "shell/Config.h"

bool SpriteLabels::has(const Text& label) const { return label && m_sprite.getIsExistLabel(label); }

bool SpriteLabels::isThrownDown(const Text& label)
{
    return label == "击倒" || label == "击飞" || label == "击落" || label == "被投" || label == "被空投"
        || label == "浮空";
}

bool SpriteLabels::isFly() const
{
    return m_landing || !(-m_sprite.jumpY() < m_sprite.minJumpY)
        || (m_sprite.jumpY() < 0 && isThrownDown(m_sprite.currPlayLabel()));
}

void SpriteLabels::f_label(const Text& label) { m_landing = has(label) ? label : Text(); }

void SpriteLabels::forceLabel(Text label) // A copy: what it is taken from may change with the label.
{
    isHoleMovie = false;
    m_sprite.gotoAndPlayLabel(label);
}

// Beginning

Value SpriteLabels::startLabel(const Text& label, bool isPlayToEnd, bool reverse)
{
    // The clip would play all that it has, blows and all, for a label that it lacks.
    const Value labels = m_sprite.getLabels();
    if (m_sprite.isApart || (!labels.isAbsent() && !has(label)))
        return nullptr;
    const Ref<QGameSprite> kept = &m_sprite;
    const bool wasPressed = m_sprite.isClickA;
    leaveLabel(label);
    m_sprite.letGoLater();
    const int number = ++m_number;
    const Value record = m_sprite.WorldSprite::gotoAndPlayLabel(label, isPlayToEnd, reverse);
    if (number == m_number && !m_sprite.isDispose)
        m_sprite.play(); // A throw that begins with the first frame waits for this.
    if (number != m_number || m_sprite.isDispose)
        return record; // Its first frame, or what has waited until he plays, has led elsewhere.
    m_sprite.beginSkillsOf(label);
    if (record.isAbsent())
        return nullptr;
    if (record["ea"] && wasPressed) {
        m_sprite.isClickA = true;
        if (const Text next = m_sprite.clickGotoLabel) {
            isHoleMovie = false;
            return m_sprite.gotoAndPlayLabel(next);
        }
    }
    begin(label, record);
    return record;
}

void SpriteLabels::leaveLabel(const Text& next)
{
    loopNum = off;
    QSetTimeout::getInstance()->clearTimeout(std::exchange(m_endTimer, 0));
    m_sprite.leaveFrames(next);
    gotoAndPlayTime = engineTime();
    if (m_sprite.getLabels()["extendsArea"]) {
        m_sprite.extendsArea = m_sprite.currPlayLabel();
    } else {
        m_sprite.isBackDaijiArea = true;
        if (m_sprite.extendsArea != next) {
            m_sprite.extendsArea = nullptr;
            m_sprite.removeTaggedBodies();
        }
    }
    if (next.contains("死亡"))
        m_sprite.u_area = nullptr;
    if (next == "待机")
        m_sprite.passHItV.clear();
}

void SpriteLabels::begin(const Text& label, const Value& record)
{
    const int number = m_number;
    if (m_sprite.world()) {
        const double power = m_sprite.world()->powerScale();
        const Value physics = record["p_o"];
        const auto scaled = [&](const Value& value) { return value ? value.number() * power : 0; };
        if (record["px"] || record["py"]) {
            m_sprite.zml->setMovie(
                scaled(record["px"]), scaled(record["py"]), scaled(physics["gravity"]), scaled(physics["force"]));
        } else if (!physics.isAbsent()) {
            const QMoveLogic::Motion now = m_sprite.zml->motion();
            m_sprite.zml->setMovie(now.xp, now.yp, scaled(physics["gravity"]), scaled(physics["force"]));
        }
    }
    setCurrLabelObj(record);
    m_landing = landingOf(label, record);
    if (!isFly() && !m_sprite.isThrown())
        m_sprite.jumpY(0);
    const bool joinsPushing = !inLogicCheckBorder && !m_sprite.p_qgs;
    inLogicCheckBorder = (inLogicCheckBorder || joinsPushing) && !record["ncb"];
    if (record["isNoHold"])
        isHoleMovie = false;
    if (!record["loop"].isAbsent())
        loopNum = record["loop"].number();
    turnEnable = static_cast<bool>(record["turnEnable"]);
    g_asn = record["asn"].number();
    beLabel = record["be_label"].text();
    if (record["cx"])
        m_sprite.ghostStart();
    else
        m_sprite.ghostStop();
    if (joinsPushing && inLogicCheckBorder && isCheckBorder)
        m_sprite.checkBorder();
    if (m_sprite.cn == QGameSprite::className && number == m_number)
        m_sprite.dispatchEventWith(QMovieClip::EVENT_GOTOANDPLAYLABEL, false, label);
}

void SpriteLabels::setCurrLabelObj(const Value& record)
{
    const Ref<QWorld> world = m_sprite.world();
    if (!world || record == currLabelObj)
        return;
    currLabelObj = record;
    if (record["i_y"] == 1)
        m_sprite.jumpY(-world->backgroundHeight());
    else if (record["i_y"] == 2)
        m_sprite.jumpY(world->backgroundHeight() + m_sprite.height());
}

Text SpriteLabels::landingOf(const Text& label, const Value& record) const
{
    if (const Text own = record["f_label"].text(); has(own))
        return own;
    const Text lying = "击倒落地", thrown = "击飞落地";
    const bool isThrown = label == "击飞";
    if (!isThrown && label != "击倒" && label != "撞墙" && label != "击落")
        return nullptr;
    for (const Text& landing : { isThrown ? thrown : lying, isThrown ? lying : thrown })
        if (has(landing))
            return landing;
    return nullptr;
}

// Ending

bool SpriteLabels::endLabel(const Ref<Event>& event)
{
    const Ref<QGameSprite> kept = &m_sprite;
    const bool goesOn = goOn();
    if (goesOn && event)
        event->stopImmediatePropagation();
    return goesOn;
}

bool SpriteLabels::goOn()
{
    const Text label = m_sprite.currPlayLabel();
    const Value record = m_sprite.getLabelObj(label);
    if (m_sprite.waitsForRelease() || m_sprite.beginsShape())
        return true;
    if (!std::isnan(loopNum) && !m_sprite.isDie) {
        if (loopNum > 0 && --loopNum == 0)
            loopNum = off;
        return true;
    }
    if (record["f_r"]) {
        m_sprite.dispose();
        return true;
    }
    if (has(m_sprite.eLabel)) {
        const double most = record["etmt"].number();
        if (!(most > 0))
            forceLabel(m_sprite.eLabel);
        else if (m_endTimer == 0) // The label may pass several times until then.
            m_endTimer
                = QSetTimeout::getInstance()->setTimeout(whileAlive(&m_sprite, [this] { forceLabel(m_sprite.eLabel); }),
                    m_sprite.ai ? std::floor(most * Random::next()) : most, {});
        return true;
    }
    if (isFly() && isCheckFrameCompleteFly) {
        endInAir(label);
        return true;
    }
    if (retreat())
        return true;
    if (m_sprite.isDie)
        endDead(label);
    else if (m_sprite.jumpY() < 0 && label != d_label && has(d_label))
        m_sprite.WorldSprite::gotoAndPlayLabel(d_label);
    return false;
}

void SpriteLabels::endInAir(const Text& label)
{
    const bool isTurn = label == "飞转" || label == "飞左转" || label == "飞右转";
    if (isTurn && m_sprite.delayDirection != m_sprite.gameDirection())
        m_sprite.turnDirection();
    if (isTurn || has("飞待机")) {
        isHoleMovie = false;
        m_sprite.wait();
    } else if (m_sprite.isThrown()) {
        if (label == "击倒" && has("浮空")) // He has been turned over. He still lands as he would have.
            m_sprite.WorldSprite::gotoAndPlayLabel("浮空");
    } else if (m_sprite.jumpY() < 0) { // Nobody hangs in the air,
        m_sprite.fall();
    } else { // or stands on the floor and waits to land.
        m_sprite.onTouchFloor();
    }
}

// The nearest enemy before him stands with his back to the wall.
bool SpriteLabels::retreat()
{
    const Ref<QWorld> world = m_sprite.world();
    if (!world || !has(beLabel))
        return false;
    const int facing = m_sprite.gameDirection();
    double nearest = std::numeric_limits<double>::infinity(), room = 0;
    for (const Value& person : world->persons->items) {
        const auto* other = person.as<QGameSprite>();
        const double distance = other ? (other->x() - m_sprite.x()) * facing : -1;
        if (distance >= 0 && distance < nearest && other->group != m_sprite.group) {
            nearest = distance;
            room = facing > 0 ? world->rightBorder - other->x() : other->x() - world->leftBorder;
        }
    }
    if (std::isinf(nearest) || room > 0.2 * (world->rightBorder - world->leftBorder))
        return false;
    forceLabel(beLabel);
    return true;
}

// Death

void SpriteLabels::endDead(const Text& label)
{
    if (label == "死亡" || label == "死亡结束") {
        if (m_deathTimer == 0)
            hiddenDie();
        return;
    }
    m_sprite.jumpY(0);
    if (!has("死亡"))
        return hiddenDie();
    forceLabel("死亡");
    const auto end = [this] {
        m_deathTimer = 0;
        forceLabel("死亡结束");
    };
    if (has("死亡结束"))
        m_deathTimer = QSetTimeout::getInstance()->setTimeout(whileAlive(&m_sprite, end), Random::next() * 1500, {});
}

bool SpriteLabels::hasStopped() const { return m_sprite.isLoopStop() || m_sprite.totalFrame() <= 1; }

void SpriteLabels::hiddenDie()
{
    m_sprite.stop();
    if (isNoHiddenDie || !Config::NowGpu)
        return;
    const Ref<Tween> fade = make<Tween>(Ref(&m_sprite), 1);
    fade->fadeTo(0);
    fade->onComplete = bind<&QGameSprite::dispose>(&m_sprite);
    Config::NowGpu->clock->add(fade);
}

void SpriteLabels::forgetLabels()
{
    const Ref<QSetTimeout> clock = QSetTimeout::getInstance();
    clock->clearTimeout(std::exchange(m_endTimer, 0));
    clock->clearTimeout(std::exchange(m_deathTimer, 0));
}

// Landing

void SpriteLabels::land()
{
    const bool isProp = m_sprite.isProp();
    m_sprite.jumpY(0);
    m_sprite.clearHitNum();
    m_sprite.aldObj = nullptr;
    if (const auto [xp, yp, gravity, force] = m_sprite.zml->motion(); xp != 0 && force == 0 && m_sprite.world())
        m_sprite.zml->setMovie(
            xp, 0, gravity, m_sprite.world()->formatPower(m_sprite.d_force)); // Nobody slides for ever.
    if (m_landing) {
        m_sprite.zml->autoRotation = false;
        if (isProp)
            m_sprite.stopStriking();
        forceLabel(m_landing);
    } else if (isProp) {
        m_sprite.dispose();
    } else if (m_sprite.isDie && hasStopped()) {
        endLabel(nullptr); // He died in the air, in a pose that was over.
    }
}
