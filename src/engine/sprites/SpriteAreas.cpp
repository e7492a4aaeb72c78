#include "engine/sprites/SpriteAreas.h"

#include "engine/base/QHitCheck.h"
#include "engine/sprites/QGameSprite.h"
#include "engine/world/effects/HitEffectLogic.h"

Value PlacedArea::toValue() const
{
    return record({ { "x", x }, { "y", y }, { "x2", x2 }, { "y2", y2 }, { "w", width() }, { "h", height() } });
}

PlacedArea PlacedArea::fromValue(const Value& value)
{
    return { value["x"].number(), value["y"].number(), value["x2"].number(), value["y2"].number() };
}

bool PlacedArea::overlaps(const PlacedArea& other) const
{
    return QHitCheck::checkIsHit(x, y, x2, y2, other.x, other.y, other.x2, other.y2);
}

// Words

Ref<List> SpriteAreas::getUArr(const Value& area)
{
    const Text words = area["oi"].text();
    return words ? words.characters()->split(";") : list();
}

bool SpriteAreas::checkOI(const Text& word, const Value& area, int hitNum)
{
    std::string_view words = area["oi"].view();
    const std::string counted = word.string() + "_" + std::to_string(hitNum);
    while (!words.empty()) {
        const std::size_t end = std::min(words.find(';'), words.size());
        const std::string_view one = words.substr(0, end);
        if (word == one || one == counted)
            return true;
        words.remove_prefix(std::min(end + 1, words.size()));
    }
    return false;
}

// Places

std::optional<PlacedArea> SpriteAreas::placed(const Value& area) const
{
    if (!m_sprite.parent() || !m_sprite.world() || area.isAbsent())
        return {};
    const Matrix& place = m_sprite.matrix();
    if (place != m_place) {
        m_placed.clear();
        m_place = place;
    }
    for (const auto& [known, there] : m_placed)
        if (known == area)
            return there;
    const double x = area["x"].number(), y = area["y"].number();
    const Point from = place * Point{ x, y }, to = place * Point{ x + area["w"].number(), y + area["h"].number() };
    const PlacedArea there{ std::min(from.x, to.x), from.y, std::max(from.x, to.x), to.y };
    m_placed.emplace_back(area, there);
    return there;
}

Value SpriteAreas::getFormatAreaObj(const Value& area) const
{
    const auto there = placed(area);
    return there ? Value(*there) : Value(nullptr);
}

double SpriteAreas::bodyHeight() const
{
    if (u_area2)
        for (auto area = u_area2->items.rbegin(); area != u_area2->items.rend(); ++area)
            if (isBorder(*area))
                return (*area)["h"].number();
    return 0;
}

// Frames

static bool isBody(const Value& area) { return !SpriteAreas::isStrike(area); }

void SpriteAreas::areaHandle(const Value& areas)
{
    const Ref<List> all = areas.as<List>() ? areas.as<List>() : list();
    if (extendsArea && extendsArea == m_sprite.currPlayLabel() && !all->items.empty()) {
        extendsArea = nullptr;
        return;
    }
    std::vector<Value> own; // All but what only says how large the shadow is. Lists of areas are read from their ends.
    bool hasNewBorder = false;
    for (auto area = all->items.rbegin(); area != all->items.rend(); ++area) {
        if (!isStrike(*area) && kindOf(*area) >= shadowSize && kindOf(*area) <= border)
            m_sprite.takeShadowWidth(*area);
        if (isStrike(*area) || kindOf(*area) != shadowSize)
            own.push_back(*area);
        if (isBorder(*area)) {
            isBackDaijiArea = isBackDaijiArea && *area != parentBorderObj;
            hasNewBorder = takeBorder(*area) || hasNewBorder;
        }
    }
    if (!own.empty() || all->items.empty())
        replace(own);

    const int label = m_sprite.labelNumber();
    if (!own.empty())
        m_sprite.execAreas();
    if (label != m_sprite.labelNumber() || m_sprite.isDispose)
        return; // A blow has sent him elsewhere.
    if (m_idle.empty() && u_area && m_sprite.currPlayLabel() == "待机" && std::ranges::any_of(own, isBorder))
        std::ranges::copy_if(u_area->items, std::back_inserter(m_idle), isBody);
    if (hasNewBorder) {
        m_sprite.checkBorder();
    } else if (isBackDaijiArea) {
        takeIdleBodies(own);
    }
    if (WorldSprite::isDebugArea)
        flushDebugArea();
}

void SpriteAreas::forgetAreas()
{
    u_area = u_area2 = nullptr;
    parentBorderObj = nullptr;
    m_idle.clear();
}

void SpriteAreas::removeTaggedBodies()
{
    if (u_area)
        std::erase_if(u_area->items, [](const Value& area) { return isBody(area) && !area["oi"].isAbsent(); });
}

// What strikes is there for a single frame. A body goes when another one of its kind comes.
void SpriteAreas::replace(const std::vector<Value>& own)
{
    const auto isReplaced = [&](const Value& former) {
        return isStrike(former) || kindOf(former) == marker || std::ranges::any_of(own, [&](const Value& area) {
            const int kind = kindOf(area);
            return isBody(area)
                && (kind == kindOf(former) || (kindOf(former) == plain && kind != extraBody && kind != marker));
        });
    };
    for (Ref<List>* areas : { &u_area, &u_area2 }) {
        if (!own.empty() && !*areas)
            *areas = list();
        if (!*areas)
            continue;
        std::erase_if((*areas)->items, isReplaced);
        (*areas)->items.insert((*areas)->items.end(), own.begin(), own.end());
    }
}

bool SpriteAreas::takeBorder(const Value& area)
{
    if (area == parentBorderObj)
        return false;
    parentBorderObj = area;
    srcHalfX = std::floor(area["w"].number() / 2);
    halfX = srcHalfX * std::abs(m_sprite.scaleX());
    return true;
}

// A label that begins without a body has that of "待机", but for the kinds that its frame brings.
void SpriteAreas::takeIdleBodies(const std::vector<Value>& own)
{
    isBackDaijiArea = false;
    if (!u_area || m_idle.empty())
        return;
    const auto isOwn = [&](const Value& area) { return std::ranges::find(own, area) != own.end(); };
    const auto isMissing = [&](const Value& idle) {
        return std::ranges::none_of(
            own, [&](const Value& area) { return isBody(area) && kindOf(area) == kindOf(idle); });
    };
    for (const Ref<List>& areas : { u_area, u_area2 }) {
        std::erase_if(areas->items, [&](const Value& area) { return isBody(area) && !isOwn(area); });
        // They come first, so that his own count where both are struck: he may guard with them.
        std::ranges::copy_if(m_idle, std::inserter(areas->items, areas->items.begin()), isMissing);
    }
    bool hasNewBorder = false;
    for (const Value& area : m_idle)
        if (isBorder(area) && isMissing(area))
            hasNewBorder = takeBorder(area) || hasNewBorder;
    if (hasNewBorder)
        m_sprite.checkBorder();
}

// Tests

static bool touches(const PlacedArea& area, double x, double y, double x2, double y2)
{
    if (x2 == 0 && y2 == 0)
        return QHitCheck::checkHitPoint2(area.x, area.y, area.x2, area.y2, x, y);
    return QHitCheck::checkIsHit(x, y, x2, y2, area.x, area.y, area.x2, area.y2);
}

static Point contact(const PlacedArea& area, double x, double y, double x2, double y2)
{
    if (x2 == 0 && y2 == 0)
        return { x, y };
    return QHitCheck::crossPoint(x, y, x2, y2, area.x, area.y, area.x2, area.y2);
}

Value SpriteAreas::checkHit(double x, double y, double x2, double y2, const Value& strike,
    const Ref<QGameSprite>& attacker, bool isPoint, int hitNum, bool isCheckGSDir, bool isNoHitCheck)
{
    if (!u_area)
        return nullptr;
    const bool isFromLeft = attacker->x() <= m_sprite.x();
    Value struck;
    PlacedArea there{};
    for (auto area = u_area->items.rbegin(); area != u_area->items.rend(); ++area) {
        if (isStrike(*area) || kindOf(*area) == marker)
            continue;
        const auto body = placed(*area);
        if (!body || (!struck.isAbsent() && (!isCheckGSDir || !(isFromLeft ? body->x < there.x : body->x2 > there.x2))))
            continue;
        if (touches(*body, x, y, x2, y2)) {
            struck = *area;
            there = *body;
        }
    }
    if (struck.isAbsent())
        return nullptr;
    hitPoint = contact(there, x, y, x2, y2);
    m_sprite.hitLogic(strike, attacker, hitPoint, struck, isPoint, hitNum, isNoHitCheck);
    return struck;
}

bool SpriteAreas::checkHitOnly(double x, double y, double x2, double y2) const
{
    return u_area && std::ranges::any_of(u_area->items, [&](const Value& area) {
        const auto there = isStrike(area) ? std::nullopt : placed(area);
        return there && touches(*there, x, y, x2, y2);
    });
}

Value SpriteAreas::checkHitArea(
    double x, double y, double x2, double y2, const Value& strike, const Ref<QGameSprite>& attacker)
{
    if (!u_area2 || !m_sprite.parent())
        return nullptr;
    for (auto area = u_area2->items.rbegin(); area != u_area2->items.rend(); ++area) {
        const auto there = isStrike(*area) && (*area)["onHit"]["type"] != 2 ? placed(*area) : std::nullopt;
        if (!there || !touches(*there, x, y, x2, y2))
            continue;
        const Value met = *area;
        hitPoint = contact(*there, x, y, x2, y2);
        const Ref<HitEffectLogic> effect = make<HitEffectLogic>();
        hel = effect;
        const Ref<QMovieClip> sparks
            = effect->start(attacker, strike, Ref(&m_sprite), met, nullptr, nullptr, 2, 0, "防御", 8);
        if (const Ref<DisplayObject> blood = sparks->getChildByName("血花"))
            blood->visible(false);
        sparks->blendMode("add");
        m_sprite.showAt(sparks, hitPoint);
        return met;
    }
    return nullptr;
}

// For developers

void SpriteAreas::flushDebugArea()
{
    const Ref<Container> outer = m_sprite.parent();
    if (!outer || !u_area2)
        return;
    for (const Ref<Quad>& box : std::exchange(m_boxes, {}))
        box->removeFromParent(true);
    const auto show = [&](double x, double y, double width, double height, unsigned color, double alpha) {
        const Ref<Quad> box = make<Quad>(width, height, color);
        box->x(x);
        box->y(y);
        box->alpha(alpha);
        box->touchable(false);
        outer->addChild(box);
        m_boxes.push_back(box);
    };
    for (const Value& area : u_area2->items)
        if (const auto there = kindOf(area) == marker ? std::nullopt : placed(area))
            show(there->x, there->y, there->width(), there->height(),
                isStrike(area)       ? 0xFF0000
                    : isBorder(area) ? 0xFFFF00
                                     : 0x0000FF,
                0.6);
    show(m_sprite.x() - 5, m_sprite.y() - 5, 10, 10, 0x9900FF, 1);
}
