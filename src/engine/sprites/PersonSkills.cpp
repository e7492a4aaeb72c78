#include "engine/sprites/PersonSkills.h"

#include "device/device.h"
#include "engine/base/QSetTimeout.h"
#include "engine/base/Util.h"
#include "engine/sprites/BasicPerson.h"

Value PersonSkills::running() const
{
    return m_person.gotoSkillObj.isAbsent() ? m_person.currSkillObj : m_person.gotoSkillObj;
}

// Keys

bool PersonSkills::addKeyList(const Text& key, bool isKeyDown)
{
    // What a skill leads to may ask for the keys that are held. A key that no skill uses tells of itself later.
    const HeldKeys before = m_person;
    m_person.hold(key, isKeyDown);
    bool isUsed = false;
    if (isKeyDown) {
        const Text name = KeyHistory::nameOf(key, m_person.gameDirection());
        if (m_endedBy.contains(name))
            m_endedBy = nullptr;
        if (key == "a" || name != key) {
            const auto charge = [=, this] {
                m_timers.erase(name.string());
                beginsWithOneOf(m_keys.charge(name));
            };
            int& timer = m_timers[name.string()];
            QSetTimeout::getInstance()->clearTimeout(timer);
            timer = QSetTimeout::getInstance()->setTimeout(whileAlive(&m_person, charge), 200, {});
        }
        isUsed = beginsWithOneOf(m_keys.press(key, m_person.gameDirection(), Device::current().now()));
    } else {
        isUsed = release(key);
    }
    if (!isUsed)
        static_cast<HeldKeys&>(m_person) = before;
    return isUsed;
}

bool PersonSkills::release(const Text& key)
{
    const KeyHistory::Release released = m_keys.release(key, Device::current().now());
    if (!released.name)
        return false;
    if (const auto timer = m_timers.find(released.name.string()); timer != m_timers.end()) {
        QSetTimeout::getInstance()->clearTimeout(timer->second);
        m_timers.erase(timer);
    }
    if (begins(released.name + "抬起"))
        return true;
    const bool endsChain = m_startedBy.endsWith((";" + released.name).view());
    return (endsChain && ends(m_startedBy)) || (released.twice && begins(released.twice))
        || std::ranges::any_of(released.names, [this](const Text& name) { return ends(name); });
}

bool PersonSkills::beginsWithOneOf(const KeyHistory::Names& names)
{
    return std::ranges::any_of(names, [this](const Text& name) { return begins(name); });
}

// Beginning

// A skill for any swipe serves those that have none of their own.
static Text wider(const Text& swipe)
{
    if (swipe == "前滑" || swipe == "后滑")
        return "平滑";
    if (swipe == "上滑" || swipe == "下滑")
        return "竖滑";
    return swipe == "平滑" || swipe == "竖滑" ? Text("滑") : Text();
}

bool PersonSkills::begins(Text name)
{
    if (name == "左滑" || name == "右滑")
        name = (name == "右滑") == (m_person.gameDirection() == 1) ? "前滑" : "后滑";
    for (; name; name = wider(name)) {
        if (breaksOff(name))
            return true;
        const Ref<List> known = m_person.skillActionObj->get(name).as<List>();
        const std::vector<Value> skills = known ? known->items : std::vector<Value>();
        if (std::any_of(skills.rbegin(), skills.rend(), [this](const Value& skill) { return begins(skill); })) {
            m_startedBy = name;
            return true;
        }
    }
    return false;
}

bool PersonSkills::begins(const Value& skill)
{
    const Value where = skill["floatType"];
    const bool isInPlace = where.looselyEquals("2") || where.looselyEquals("1") == m_person.isFly();
    if (m_person.isDie || m_person.isExecsoType < 0 || !isInPlace || !m_person.addSkill(skill, nullptr, false))
        return false;
    if (m_person.isExecsoType == 0 && m_person.getLabelObj(m_person.currPlayLabel())["delayClickCheck"]) {
        const bool waits = m_person.delaySo == skill;
        skill.set("delayClickNum", waits ? skill["delayClickNum"].number() + 1 : 1);
        m_person.delaySo = skill;
        return true;
    }
    skill.set("delayClickNum", 1);
    m_person.execSoFun(skill);
    return true;
}

void PersonSkills::startSkill(const Value& skill)
{
    const Text startedBy = m_startedBy;
    if (const Value former = m_person.currSkillObj; !former.isAbsent())
        m_person.clearBufferAction(former["id"].text());
    m_startedBy = startedBy;
    m_person.noteUse(skill);
    if (!skill["time"]) // Otherwise they come when it has been charged.
        m_person.execBufferByObj(skill);
    m_person.currSkillObj = skill;
    skill.set("startTime", engineTime());
    if (skill["time"]) {
        if (!m_charge)
            m_charge = make<PowerLogic>(Ref(&m_person));
        m_charge->start(skill);
    }
    if (const Value act = skill[skill["act"] ? "act" : "act2"])
        m_person.gotoAndPlayAct(act.text());
}

bool PersonSkills::gotoSkill(const Text& id)
{
    const Value parts = Value(id).call("split", { ":" });
    const Value skill = m_person.fightData()["skill"][parts[0]], former = m_person.currSkillObj;
    if (skill.isAbsent() || (!parts[1].isAbsent() && !skill["level"].looselyEquals(parts[1])) || !begins(skill))
        return false;
    if (!former.isAbsent()) { // Its key ends the new one, too.
        m_person.currSkillObj = former;
        m_person.gotoSkillObj = skill;
    }
    return true;
}

// Ending

bool PersonSkills::breaksOff(const Text& name)
{
    if (!m_charge || !m_charge->isPlay || running()["cancelAction"] != name)
        return false;
    endSkill();
    return true;
}

// He holds a pose that waits for the key.
bool PersonSkills::canEnd() const
{
    const Text label = m_person.currPlayLabel();
    const Value pose = m_person.getLabelObj(label);
    return !m_person.isTimed() && (pose["loop"] == 0 || pose["noLoop"] || label == "防御挨打");
}

bool PersonSkills::ends(const Text& name)
{
    const Value skill = m_person.currSkillObj;
    const Ref<List> known = m_person.skillActionObj->get(name).as<List>();
    if (skill.isAbsent() || !known || known->indexOf(skill) < 0)
        return false;
    if (!canEnd()) {
        m_endedBy = name;
        return false;
    }
    m_endedBy = nullptr;
    if (!m_blow.isAbsent() && counters("抬起挨打", m_struckTime))
        return true;
    if (!running()["time"] || !m_charge || !m_charge->exec())
        endSkill();
    return true;
}

void PersonSkills::endLateSkill()
{
    if (m_endedBy && canEnd())
        ends(Text(m_endedBy));
}

void PersonSkills::endSkill()
{
    const Value skill = running();
    m_person.clearBufferAction(m_person.currSkillObj["id"].text());
    m_person.execBufferById(skill["endBuffer"].text(), skill["id"].toText() + "_end", nullptr, skill["action"].text());
    if (const Text act = skill["act3"].text())
        return m_person.gotoAndPlayAct(act);
    m_person.isHoleMovie = false;
    m_person.wait();
}

void PersonSkills::forgetKeySkill()
{
    m_startedBy = m_endedBy = nullptr;
    if (m_charge)
        m_charge->stop();
}

void PersonSkills::forgetKeys()
{
    for (const auto& [name, timer] : std::exchange(m_timers, {}))
        QSetTimeout::getInstance()->clearTimeout(timer);
    m_charge = nullptr;
    m_blow = nullptr;
}

// Counterattacks

bool PersonSkills::counters(const char* rule, double since)
{
    const Value skill = running(), rules = Util::formatParams(skill["gotoSkillCon"].text());
    const auto* attacker = m_blow["gs"].as<QGameSprite>();
    const bool isStruckByProp = attacker && attacker->isProp();
    return !isStruckByProp && skill["gotoSkill"] && rules[rule].number() > engineTime() - since
        && gotoSkill(skill["gotoSkill"].text());
}

bool PersonSkills::checkUnderAttack(const Value& blow)
{
    m_struckTime = engineTime();
    m_blow = blow;
    if (!counters("挨打", running()["startTime"].number()))
        return false;
    if (auto* attacker = blow["gs"].as<QGameSprite>(); attacker && attacker->getIsExistLabel("弹刀"))
        attacker->forceLabel("弹刀");
    return true;
}
