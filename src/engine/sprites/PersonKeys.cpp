#include "engine/sprites/PersonKeys.h"

#include "device/device.h"
#include "engine/base/QHitCheck.h"
#include "engine/sprites/BasicPerson.h"
#include "engine/sprites/JumpLineLogic.h"

static double wallTime() { return Device::current().now(); }

void HeldKeys::hold(const Text& key, bool isKeyDown)
{
    const auto hold = [&](const char* name, int& held, int value) {
        if (key == name && (isKeyDown || held == value))
            held = isKeyDown ? value : 0;
    };
    hold("up", keyY, -1);
    hold("down", keyY, 1);
    hold("left", keyX, -1);
    hold("right", keyX, 1);
    hold("a", keyA, 1);
    hold("b", keyB, 1);
    hold("c", keyC, 1);
    hold("x", key_X, 1);
    hold("y", key_Y, 1);
    hold("z", key_Z, 1);
}

bool PersonKeys::plays(const Text& label) { return !m_person.gotoAndPlayLabel(label).isAbsent(); }

// Directions

void PersonKeys::key_up(bool isKeyDown)
{
    hold("up", isKeyDown);
    if (isKeyDown && m_person.isFly())
        m_person.doubleJump();
    m_person.wait();
}

void PersonKeys::key_down(bool isKeyDown)
{
    const bool wasDown = keyY == 1;
    hold("down", isKeyDown);
    if (keyC == 0 && !m_person.isFly() && (isKeyDown ? m_person.currPlayLabel() != "前冲" : wasDown))
        m_person.gotoAndPlayLabel(isKeyDown ? "蹲下" : "站起");
    m_person.wait();
}

void PersonKeys::turnKey(int way, bool isKeyDown)
{
    if ((keyX == way) == isKeyDown)
        return;
    hold(way < 0 ? "left" : "right", isKeyDown);
    if (!isKeyDown)
        return m_person.wait();
    if (m_person.turnEnable)
        return way < 0 ? m_person.turnLeft() : m_person.turnRight();
    (way < 0 ? m_rightTime : m_leftTime) = 0;
    constexpr double doubleTime = 260;
    double& last = way < 0 ? m_leftTime : m_rightTime;
    const double now = wallTime();
    const bool isDouble = now - std::exchange(last, now) < doubleTime;
    startWay(way, isDouble);
}

// Who taps twice dashes, or begins to run at once if his clip knows no dash.
void PersonKeys::startWay(int way, bool isDouble)
{
    const bool isBack = way != m_person.delayDirection;
    const auto has = [this](const char* label) { return m_person.getIsExistLabel(label); };
    if (isDouble && (has("前冲") || has("后闪"))) {
        if (!m_person.isFly())
            m_person.gotoAndPlayLabel(isBack ? "后闪" : "前冲");
        return;
    }
    if (isDouble && !m_person.isFly())
        for (const char* label : { moveState == 1 ? "起走" : "起跑", moveState == 1 ? "走" : "跑" })
            if (has(label)) {
                m_person.gotoAndPlayLabel(label);
                return;
            }
    if (keyC == 0)
        m_person.wait(true);
    else if (isBack && !m_person.isHoleMovie && m_person.currPlayLabel() != "前冲")
        m_person.turnDirection();
}

// Buttons

void PersonKeys::key_a(bool isKeyDown)
{
    hold("a", isKeyDown);
    if (!isKeyDown)
        return;
    if (m_person.isFly())
        return strikeInAir();
    constexpr double together = 200;
    const double now = wallTime();
    bool isBegun = false;
    if (keyB != 0 && now - m_lightTime < together)
        strikeTwofold(together);
    else
        isBegun = keyY == 1 ? plays("蹲重") : keyX == 0 ? plays("重拳") : throwsWith("投技") || plays("前重");
    if (isBegun || m_person.currFrameObj["scriptObj"]["n_sh"])
        m_heavyTime = now;
}

void PersonKeys::strikeInAir()
{
    if (keyY == -1)
        plays("跳上重");
    else if (keyX == 0)
        plays(m_person.getIsExistLabel("跳重") ? "跳重" : "飞攻击");
    else if (!throwsWith("空投"))
        plays("跳重");
}

void PersonKeys::key_b(bool isKeyDown)
{
    hold("b", isKeyDown);
    if (!isKeyDown)
        return;
    if (m_person.isFly()) {
        plays("跳轻");
        return;
    }
    constexpr double together = 100;
    const double now = wallTime();
    bool isBegun = false;
    if (keyA != 0 && now - m_heavyTime < together)
        strikeTwofold(together);
    else
        isBegun = plays(keyY == 1 ? "蹲轻" : keyX == 0 ? "轻拳" : "前轻");
    const Value entry = m_person.currFrameObj["scriptObj"];
    if (isBegun || entry.isAbsent() || entry["n_sh"])
        m_lightTime = now;
}

void PersonKeys::key_c(bool isKeyDown)
{
    hold("c", isKeyDown);
    constexpr double together = 100;
    const double now = wallTime();
    const Text label = m_person.currPlayLabel();
    if (isKeyDown && !m_person.isFly() && label != "轻加重" && label != "挑衅" && keyA != 0 && keyB != 0
        && now - m_heavyTime < together && now - m_lightTime < together)
        return m_person.taunt();
    if (isKeyDown)
        m_guardTime = now;
    m_person.wait();
}

// Light and heavy at once. With the guard it is a taunt.
void PersonKeys::strikeTwofold(double window)
{
    if (m_person.currPlayLabel() == "轻加重" || m_person.currPlayLabel() == "挑衅")
        return;
    if (keyC != 0 && wallTime() - m_guardTime < window)
        m_person.taunt();
    else
        skillPlay("轻加重");
}

void PersonKeys::key_x(bool isKeyDown)
{
    hold("x", isKeyDown);
    if (isKeyDown)
        dodge(-1);
}

void PersonKeys::key_z(bool isKeyDown)
{
    hold("z", isKeyDown);
    if (isKeyDown)
        dodge(1);
}

void PersonKeys::dodge(int way)
{
    if (!m_person.isFly())
        m_person.gotoAndPlayLabel(way == m_person.delayDirection ? "前冲" : "后闪");
}

void PersonKeys::key_y(bool isKeyDown)
{
    hold("y", isKeyDown);
    if (isKeyDown)
        jumpLine();
}

void PersonKeys::jumpLine()
{
    const Ref<QWorld> world = m_person.world();
    if (m_person.isHoleMovie || !world || !world->isJumpLine || m_person.checkNoJumpLine() || m_person.falls())
        return;
    m_person.clearBufferAction();
    if (!m_person.isFly() && m_person.getIsExistLabel("跳界")) {
        m_person.gotoAndPlayLabel("跳界"); // One of its frames sends him.
        return;
    }
    if (!m_person.jll)
        m_person.jll = make<JumpLineLogic>(Ref(&m_person));
    m_person.jll->jump(1);
}

// Cutting in

void PersonKeys::skillPlay(const Text& label)
{
    if (m_person.isHoleMovie && m_person.currFrameObj["scriptObj"]["n_sh"]) {
        if (m_person.isPlay())
            m_person.isHoleMovie = false;
        else
            delayHitPlay = label;
    }
    if (delayHitPlay != label)
        m_person.gotoAndPlayLabel(label);
}

void PersonKeys::playDelayed()
{
    if (const Text label = std::exchange(delayHitPlay, nullptr))
        m_person.forceLabel(label);
}

// Throws

bool PersonKeys::throwsWith(const Text& label)
{
    if (m_person.isHoleMovie || !m_person.getIsExistLabel(label))
        return false;
    const Ref<List> others = checkBeitou();
    if (!others)
        return false;
    m_person.pastArr = others; // The label's first frame may take hold of them.
    return plays(label);
}

// All whom he can reach without a step, of his own camp, too. Null for nobody.
Ref<List> PersonKeys::checkBeitou() const
{
    const Ref<QWorld> world = m_person.world();
    const Ref<List> found = list();
    const bool flies = m_person.isFly();
    const auto topOf = [](const QGameSprite& sprite) { return sprite.jumpY() - sprite.height(); };
    const auto reaches = [&](const QGameSprite& other) {
        constexpr double touch = 1; // Enemies push each other so far that they just touch.
        return QHitCheck::checkIsHitX(m_person.x() - m_person.halfX - touch, m_person.x() + m_person.halfX + touch,
                   other.x() - other.halfX, other.x() + other.halfX)
            && (!flies || std::abs(topOf(m_person) - topOf(other)) <= world->formatPower(200));
    };
    if (world)
        for (const Value& person : world->persons->items)
            if (auto* other = person.as<QGameSprite>(); other && other != &m_person
                && other->parent() == m_person.parent() && other->currType != BasicPerson::untouchable && !other->isDie
                && !other->p_qgs && other->isFly() == flies && reaches(*other))
                found->add(other);
    return found->length() > 0 ? found : nullptr;
}
