#include "engine/sprites/SkillCondition.h"

#include "engine/base/QSetTimeout.h"
#include "engine/base/Util.h"

bool meetsHitPoints(Text bound, double hp, double maxHP)
{
    const Text atMost = "小于", atLeast = "大于";
    const bool isMost = bound.startsWith(atMost.view()), isLeast = bound.startsWith(atLeast.view());
    bound = bound.replaced(atMost.view(), "").replaced(atLeast.view(), "");
    const bool isShare = bound.contains("%");
    const double number = Value(bound.replaced("%", "")).number(), limit = isShare ? maxHP / 100 * number : number;
    return isMost ? !(hp > limit) : isLeast ? !(hp < limit) : hp == limit;
}

// "name:300" holds for less than that time since it began, "name:-300" for more.
static bool isInTime(const Value& time, double since)
{
    const double passed = engineTime() - since, limit = time.number();
    return time.isAbsent() || (limit < 0 ? passed > -limit : passed < limit);
}

template <class Matches>
static bool isOneOf(const Value& alternatives, double since, const Matches& matches)
{
    const Ref<List> all = alternatives.toText().characters()->split("|");
    for (auto one = all->items.rbegin(); one != all->items.rend(); ++one) {
        const Value name = one->call("split", { ":" });
        if (matches(name[0].text()))
            return isInTime(name[1], since);
    }
    return false;
}

static bool isStandingOrWalking(const Text& label)
{
    static constexpr std::string_view idle[] = { "待机", "起跑", "跑", "跑停", "起走", "走", "走停", "转身" };
    return std::ranges::find(idle, label.view()) != std::end(idle);
}

static bool isStriking(const QGameSprite& sprite)
{
    const Value label = sprite.currLabelObj, frames = sprite.mcObj["frameLayer"];
    const int end = label["end"].isAbsent() ? sprite.totalFrame() : label["end"].integer();
    for (int frame = label["begin"].integer(); frame < end; ++frame)
        if (const auto* areas = frames[frame]["area"].as<List>();
            areas && std::ranges::any_of(areas->items, SpriteAreas::isStrike))
            return true;
    return false;
}

static bool isAttacked(const QGameSprite& sprite, double time)
{
    const Ref<QWorld> world = sprite.world();
    return world && std::ranges::any_of(world->persons->items, [&](const Value& person) {
        const auto* other = person.as<QGameSprite>();
        if (!other || other == &sprite || other->line() != sprite.line()
            || other->gameDirection() == sprite.gameDirection())
            return false;
        const double ahead = (other->x() - sprite.x()) * sprite.gameDirection();
        return ahead >= 0 && std::trunc(ahead - other->halfX - sprite.halfX) < 200 * Util::powerScale
            && isInTime(time, other->gotoAndPlayTime) && isStriking(*other);
    });
}

static bool meetsPart(const Text& key, const Value& value, const QGameSprite& sprite, const Ref<QGameSprite>& target)
{
    if (key == "hp")
        return meetsHitPoints(value.toText(), sprite.hp, sprite.maxHP);
    if (key == "目标hp")
        return !target || meetsHitPoints(value.toText(), target->hp, target->maxHP);
    if (key == "动作")
        return isOneOf(value, sprite.gotoAndPlayTime, [&](const Text& label) {
            return sprite.currPlayLabel() == (label == "首次攻击" ? sprite.firstActLabel : label);
        });
    if (key == "技能") {
        const Value skill = sprite.gotoSkillObj.isAbsent() ? sprite.currSkillObj : sprite.gotoSkillObj;
        return !sprite.currSkillObj.isAbsent()
            && isOneOf(value, skill["startTime"].number(), [&](const Text& id) { return skill["id"].toText() == id; });
    }
    if (key == "首次攻击")
        return isStandingOrWalking(sprite.currPlayLabel());
    return key != "敌近攻击" || isAttacked(sprite, value.number());
}

bool meetsCondition(const Text& condition, const QGameSprite& sprite, const Ref<QGameSprite>& target)
{
    const Value parts = Util::formatParams(condition);
    if (const auto* all = parts.as<Map>())
        for (const auto& [key, value] : *all)
            if (!meetsPart(key.text(), value, sprite, target))
                return false;
    return true;
}
