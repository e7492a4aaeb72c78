#include "engine/sprites/PersonRoom.h"

#include "engine/base/QHitCheck.h"
#include "engine/base/QSetTimeout.h"
#include "engine/sprites/ai/QAI.h"
#include "object/finally.h"

static int pushDepth = 0; // Who is pushed pushes others.

static constexpr double least = 0.05; // Nobody moves by less.

std::optional<PlacedArea> PersonRoom::body() const
{
    const Ref<List> areas = m_person.isDie ? nullptr : m_person.u_area;
    if (areas)
        for (auto area = areas->items.rbegin(); area != areas->items.rend(); ++area)
            if (SpriteAreas::isBorder(*area))
                return m_person.placed(*area);
    return {};
}

Value PersonRoom::getRejectArea() const
{
    const auto own = body();
    return own ? Value(*own) : Value(nullptr);
}

bool PersonRoom::pushes() const { return m_person.isCheckBorder && m_person.inLogicCheckBorder && !m_person.p_qgs; }

void PersonRoom::pushAsideLater(double from, double share, const Ref<QGameSprite>& spared)
{
    if (m_timer != 0)
        return;
    const auto push = [=, this] { pushAside(from, share, spared); };
    m_timer = QSetTimeout::getInstance()->setTimeout(whileAlive(&m_person, push), 10, {});
}

void PersonRoom::pushAside(double from, double share, const Ref<QGameSprite>& spared)
{
    forgetRoom();
    const Ref<QWorld> world = m_person.world();
    if (!world || !m_person.u_area)
        return;
    constexpr int deepest = 8;
    if (pushDepth == deepest) // Where many stand close, the rest has time until the next frame.
        return pushAsideLater(-1, share, nullptr);
    ++pushDepth;
    const Finally finish([] { --pushDepth; });
    const Ref<BasicPerson> kept = &m_person;
    if (pushes()) {
        if (from == -1) // Of two on one spot the one goes to the left.
            from = m_person.x() + (m_person.x() > world->contentWidth() / 2 ? 1 : -1);
        const Push push = pushOthers(from, share, spared);
        if (const double refused = m_person.addOppsitMove(push.own, kept); std::abs(refused) >= least)
            for (const Ref<BasicPerson>& other : push.free)
                other->addOppsitMove(refused, kept);
        if (push.own != 0)
            settle(false);
    }
    if (const double way = m_person.checkWorldBorder(); way != 0)
        m_person.moveToX(m_person.x() + way, 0.2, kept);
}

void PersonRoom::settle(bool hasWalked)
{
    constexpr int most = 30; // There may be too little room for all.
    m_looks = hasWalked ? 0 : m_looks + 1;
    if (m_looks > 0 && m_looks <= most)
        pushAsideLater(-1, 0.5, nullptr);
}

PersonRoom::Push PersonRoom::pushOthers(double from, double share, const Ref<QGameSprite>& spared)
{
    Push push;
    const std::vector<Value> persons = m_person.world()->persons->items;
    for (auto person = persons.rbegin(); person != persons.rend(); ++person) {
        const Ref<BasicPerson> other = person->as<BasicPerson>();
        if (!other || other == &m_person || other == spared || other->parent() != m_person.parent()
            || other->group == m_person.group || !other->pushes())
            continue;
        const auto own = body(), theirs = other->body();
        if (!own || !theirs || !own->overlaps(*theirs))
            continue;
        if (m_person.keyX != 0 && m_person.ai) // He would push him along on his way to somebody else.
            m_person.getAi()->meet(other);
        const double overlap = std::abs(QHitCheck::crossX(own->x, own->x2, theirs->x, theirs->x2));
        const int side = from >= other->x() ? 1 : -1; // His own.
        const double given = overlap * share;
        const double refused = std::abs(other->addOppsitMove(-side * given, &m_person));
        if (refused < least)
            push.free.push_back(other);
        if (const double needed = overlap - given + refused; needed > std::abs(push.own))
            push.own = needed * side;
    }
    return push;
}

void PersonRoom::forgetRoom() { QSetTimeout::getInstance()->clearTimeout(std::exchange(m_timer, 0)); }
