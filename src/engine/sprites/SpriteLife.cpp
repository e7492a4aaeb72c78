#include "engine/sprites/SpriteLife.h"

#include "engine/assets/QAssetManager.h"
#include "engine/base/QSetTimeout.h"
#include "engine/base/Util.h"
#include "engine/server/RoleInfo.h"
#include "engine/server/drops.h"
#include "engine/sprites/QGameSprite.h"
#include "engine/world/effects/ApartLogic.h"
#include "engine/world/effects/ShowPropLogic.h"

// Fight data

// A text that reads as a number becomes one, unless it is a name or a list of names.
static Value withNumbers(const Value& given)
{
    const Value data = Util::clone(given);
    if (const Ref<Map> entries = data.as<Map>())
        for (const auto& [key, value] : *entries) {
            const bool isName = key == "skill" || key == "group" || key == "action" || key == "actionCD" || key == "ai";
            const Text text = value.isText() ? value.text().trimmed() : Text();
            if (!isName && !text.isEmpty() && !std::isnan(Value(text).number()))
                entries->replace(key, Value(text).number());
        }
    return data;
}

void SpriteLife::fightData(const Value& given)
{
    if (given.isAbsent())
        return;
    m_sprite.stopLoading();
    mo = given;
    m_fightData = withNumbers(given["data"].isAbsent() ? given : given["data"]);
    const auto take = [&](const char* key, auto& field) {
        using Field = std::remove_reference_t<decltype(field)>;
        if (const Value value = m_fightData[key]; !value.isAbsent())
            field = value.to<Field>();
    };
    take("group", group);
    take("exp", exp);
    take("coin", money);
    take("reputation", reputation);
    m_sprite.takeSkills(m_fightData["skill"]);
    if (!m_fightData["hp"].isAbsent()) {
        take("hp", hp);
        maxHP = m_fightData["maxHP"] ? m_fightData["maxHP"].number() : hp;
    }
    if (const Value size = m_fightData["Height"]; !size.isAbsent())
        m_sprite.scale(size.number() / 100);
    m_sprite.takeAiData(m_fightData);
    drawProps();
}

void SpriteLife::drawProps()
{
    const Text ofJob = "rewardpa_" + Value(RoleInfo::getInstance()->job()).toText();
    const Ref<List> drawn = list();
    for (const Text& key : { ofJob, Text("rewardpa_g") }) {
        const Text tables = m_fightData[key].text();
        if (tables.isEmpty())
            continue;
        const Ref<List> names = tables.characters()->split("|")->reverse();
        for (const Value& name : names->items) {
            const Text file = "res/vmserver/wpdlb/" + name.toText() + ".jobj";
            const Value own = drawDrops(QAssetManager::getInstance()->readJson(file));
            if (const auto* rows = own.as<List>())
                drawn->items.insert(drawn->items.end(), rows->items.begin(), rows->items.end());
        }
    }
    propArr = drawn->length() > 0 ? Value(drawn) : Value(nullptr);
}

// Hit points

void SpriteLife::modifyHP(double change, const Value& point)
{
    if (!(hp > 0) || std::isnan(change))
        return;
    const Ref<QGameSprite> kept = &m_sprite;
    hp = std::min(hp + change, maxHP);
    if (hp <= 0 && isNoDie)
        hp = 1;
    else if (hp <= 0)
        die();
    m_sprite.dispatchEventWith(EVENT_MODIFY_HP, false, change);
    m_sprite.checkSkills();
    const Ref<QWorld> world = m_sprite.world();
    if (!world)
        return;
    const double y = point.isAbsent() ? m_sprite.y() - 0.8 * m_sprite.height() : point["y"].number();
    if (isDie)
        world->showEffectText("dead", m_sprite.x(), y);
    else
        world->showEffectText(
            Value(std::abs(std::ceil(change))).toText(), m_sprite.x(), y, change > 0 ? 0x00FF00 : hitColor);
}

void SpriteLife::die()
{
    if (std::exchange(isDie, true))
        return;
    const Ref<QGameSprite> kept = &m_sprite;
    isRigidBody = false;
    m_sprite.dispatchEventWith(EVENT_DIE);
    m_sprite.cancelPast();
    m_sprite.releaseAll();
    if (m_sprite.isDispose)
        return;
    if (m_sprite.world() && !propArr.isAbsent())
        ShowPropLogic::getInstance()->show(&m_sprite, propArr);
    // He falls when what he does has ended. Whatever keeps that from coming does not keep him for ever.
    constexpr double longest = 8000;
    m_fadeTimer
        = QSetTimeout::getInstance()->setTimeout(whileAlive(&m_sprite, [this] { m_sprite.hiddenDie(); }), longest, {});
    if (!isApart && m_sprite.hasStopped())
        m_sprite.frameComplete();
}

void SpriteLife::apart(double xp, double yp)
{
    if (std::exchange(isApart, true))
        return;
    m_sprite.u_area = nullptr;
    m_sprite.rotation(0);
    make<ApartLogic>(&m_sprite, xp, yp)->start();
    m_sprite.fadeShadow();
    die();
}

void SpriteLife::forgetLife()
{
    const Ref<QSetTimeout> clock = QSetTimeout::getInstance();
    for (int* timer : { &m_countTimer, &m_colorTimer, &m_fadeTimer })
        clock->clearTimeout(std::exchange(*timer, 0));
    clearHitNum();
    clearAttackHitNum();
}

// Hits

void SpriteLife::underAttack(const Value& hit, const Value&, const Ref<QGameSprite>& attacker)
{
    const Value how = hit["onHit"];
    if (hit["o"].isAbsent() || how.isAbsent())
        return;
    if (const Ref<QWorld> world = m_sprite.world(); world && (how["hox"] || how["hoy"])) {
        const auto speed = [&](const char* key) { return how[key] ? how[key].number() * m_sprite.scale() : 0; };
        m_sprite.d_label = how["d_label"].isAbsent() ? Text("空中") : how["d_label"].text();
        m_sprite.f_label(how["f_label"].text());
        const int way = (attacker ? attacker->gameDirection() : 1) * m_sprite.gameDirection();
        m_sprite.zml->setMovie(
            speed("hox") * way, speed("hoy"), world->gravity(), world->force, 0.2, false, nullptr, true);
    }
    if (how["type"] == 2)
        return;
    const Ref<QSetTimeout> clock = QSetTimeout::getInstance();
    clock->clearTimeout(m_colorTimer);
    m_sprite.color(0xFF0000);
    m_colorTimer = clock->setTimeout(whileAlive(&m_sprite, [this] { m_sprite.color(0xFFFFFF); }), 300, {});
}

bool SpriteLife::countsHit(const Value& body, const Value& strike, const Ref<QGameSprite>& victim, int number)
{
    const bool isGuarded = SpriteAreas::checkOI("格挡", body, number) && victim->currPlayLabel() == "格挡";
    if (isGuarded) {
        m_sprite.checkPoint = nullptr;
        if (SpriteAreas::checkOI("格挡击破", strike, number))
            return false;
        if (m_sprite.isProp()) {
            m_sprite.moveToX(victim->hitPoint.x);
            if (m_sprite.getIsExistLabel("弹飞")) {
                m_sprite.zml->stopMove();
                m_sprite.gotoAndPlayLabel("弹飞");
                return false;
            }
        }
    }
    const Value how = strike["onHit"];
    const Ref<QGameSprite> thrower = m_sprite.prop_user;
    if (const Text label = how["u_goto"].text();
        label && thrower && !isGuarded && !std::exchange(m_hasSentThrower, true))
        thrower->gotoAndPlayLabel(label);
    const Text label = how["gotoLabel"].text();
    if (label)
        m_sprite.gotoAndPlayLabel(label);
    if (label != "断裂")
        return true;
    m_sprite.checkPoint = nullptr;
    m_sprite.f_label(nullptr);
    return false;
}

bool SpriteLife::clickA()
{
    m_sprite.isClickA = true;
    const Text label = m_sprite.clickGotoLabel;
    if (!label)
        return false;
    m_sprite.forceLabel(label);
    return true;
}

// Counting

static Ref<Map> noted(Ref<Map>& hits, const Ref<QGameSprite>& other, const Value& hit)
{
    if (!hits)
        hits = dictionary();
    if (!hits->has(other))
        hits->set(other, list());
    hits->get(other).as<List>()->add(hit);
    return hits;
}

Ref<Map> SpriteLife::addHitNum(const Ref<QGameSprite>& attacker, const Value& hit)
{
    ++hitNum;
    return noted(hitNumCatch, attacker, hit);
}

void SpriteLife::clearHitNum()
{
    hitNumCatch = nullptr;
    hitNum = 0;
}

Ref<Map> SpriteLife::addAttackHitNum(const Ref<QGameSprite>& victim, const Value& hit)
{
    const Ref<QSetTimeout> clock = QSetTimeout::getInstance();
    clock->clearTimeout(m_countTimer);
    m_countTimer = clock->setTimeout(whileAlive(&m_sprite, [this] { clearAttackHitNum(); }), 3000, {});
    ++attackHitNum;
    return noted(attackHitNumCatch, victim, hit);
}

void SpriteLife::clearAttackHitNum()
{
    QSetTimeout::getInstance()->clearTimeout(std::exchange(m_countTimer, 0));
    attackHitNumCatch = nullptr;
    attackHitNum = 0;
}
