#include "engine/sprites/GameHitCheck.h"

#include "device/device.h"
#include "engine/base/QHitCheck.h"
#include "engine/base/Util.h"
#include "engine/sprites/scene_areas.h"

REFLECT(GameHitCheck, Object, checkTarget, checkObject, hitLogic);

static bool reaches(const Value& area, const QGameSprite& attacker, const QGameSprite& target)
{
    return area["isCross"] || target.parent() == attacker.parent();
}

std::vector<HitRecord> GameHitCheck::check(const Value& area, const Ref<QGameSprite>& attacker)
{
    const auto there = attacker->placed(area);
    if (!there)
        return {};
    return checkPoint(
        Point{ there->x, there->y }, { there->x2, there->y2 }, area, attacker, area["onHit"]["hi"].number());
}

std::vector<HitRecord> GameHitCheck::checkPoint(const std::optional<Point>& from, const Point& to, const Value& area,
    const Ref<QGameSprite>& attacker, double interval, bool isPoint)
{
    PlacedArea box{ to.x, to.y, 0, 0 };
    if (from)
        box = { std::min(from->x, to.x), std::min(from->y, to.y), std::max(from->x, to.x), std::max(from->y, to.y) };
    strikeScene(box, area, attacker, interval);

    std::vector<Ref<QGameSprite>> reached; // The nearest first.
    for (const Value& one : m_world->worldSprites->items)
        if (auto* other = one.as<QGameSprite>();
            other && other->group != attacker->group && reaches(area, *attacker, *other))
            reached.emplace_back(other);
    std::ranges::stable_sort(
        reached, {}, [&](const Ref<QGameSprite>& other) { return std::abs(attacker->x() - other->x()); });
    if (area["ohac"] && isParried(box, area, attacker, reached))
        return {};

    const double now = Device::current().now();
    std::vector<HitRecord> records;
    for (const Ref<QGameSprite>& target : reached) {
        if (target->currType == QGameSprite::untouchable || target->isDispose || (area["ocp"] && !target->p_qgs))
            continue;
        std::vector<HitRecord>& former = attacker->passHItV;
        const auto known = std::ranges::find(former.rbegin(), former.rend(), target, &HitRecord::qgs);
        int count = 0;
        if (known != former.rend()) {
            if (isSpared(area, interval, known->hitTime, known->hitNum)) {
                if (area["p"]) // He is held on to.
                    target->checkHit(box.x, box.y, box.x2, box.y2, area, attacker, isPoint, 0, true, true);
                continue;
            }
            count = known->hitNum;
            former.erase(std::next(known).base());
        }
        const Value struck = target->checkHit(box.x, box.y, box.x2, box.y2, area, attacker, isPoint, count);
        if (struck.isAbsent()) {
            records.push_back({ target, count });
            continue;
        }
        const HitRecord hit{ target, count + 1, now };
        const bool goesOn = attacker->checkHitedObject(struck, area, target, count);
        if (!goesOn) // Nothing came of it, but he is spared for the interval as others are.
            attacker->passHItV.push_back(hit);
        else
            records.push_back(hit);
        if (!goesOn || !attacker->parent())
            break;
    }
    return records;
}

void GameHitCheck::strikeScene(
    const PlacedArea& box, const Value& area, const Ref<QGameSprite>& attacker, double interval)
{
    const std::vector<Value> layers = m_world->areaBorders->items;
    for (auto layer = layers.rbegin(); layer != layers.rend(); ++layer)
        forSceneAreas(*layer, [&](const Text& name, const Value& place) {
            if (name.contains("挨打") && !place["disable"] && !place["noHitCheck"])
                m_scene.check(box.x, box.y, box.x2, box.y2, area, attacker, place, interval);
        });
}

bool GameHitCheck::isParried(const PlacedArea& box, const Value& area, const Ref<QGameSprite>& attacker,
    const std::vector<Ref<QGameSprite>>& reached) const
{
    const Text label = area["onHit"]["ohag"].text();
    for (const Ref<QGameSprite>& other : reached) {
        if (other->isDispose || other->checkHitArea(box.x, box.y, box.x2, box.y2, area, attacker).isAbsent() || !label)
            continue;
        attacker->forceLabel(label);
        auto [xp, yp, gravity, force] = attacker->zml->motion();
        if (label == "断裂") { // What has broken falls.
            if (attacker->isThrown())
                attacker->zml->setMovie(
                    0, yp == 0 ? 1 : yp, 3 * (gravity == 0 ? 10 * Util::powerScale : gravity), force);
            attacker->checkPoint = nullptr;
            return true;
        }
        if (label != "飞回")
            return false;
        m_world->soundWave(
            m_world->globalToLocal(attacker->parent()->localToGlobal({ attacker->x(), attacker->superY() })), 200);
        attacker->group = other->group; // It strikes those who threw it.
        attacker->zml->setMovie(-xp, -50 * m_world->powerScale(), gravity, force);
        if (other->getIsExistLabel("弹刀"))
            other->forceLabel("弹刀");
        return true;
    }
    return false;
}

bool GameHitCheck::checkTarget(const Value& area, const Ref<QGameSprite>& attacker, const Ref<QGameSprite>& target)
{
    const auto there = target->currType == QGameSprite::untouchable ? std::nullopt : attacker->placed(area);
    return there && target->checkHitOnly(there->x, there->y, there->x2, there->y2);
}

void GameHitCheck::hitLogic(const Value& area, const Ref<List>& struck, const Ref<QGameSprite>& attacker) const
{
    const std::vector<Value> all = struck->items;
    for (auto one = all.rbegin(); one != all.rend(); ++one)
        if (auto* target = (*one)["qgs"].as<QGameSprite>())
            target->underAttack(area, (*one)["arr"], attacker);
}
