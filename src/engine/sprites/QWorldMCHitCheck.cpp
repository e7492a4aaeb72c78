#include "engine/sprites/QWorldMCHitCheck.h"

#include "device/device.h"
#include "engine/base/QHitCheck.h"
#include "engine/base/tell.h"
#include "engine/movie/ExecQScript.h"
#include "engine/world/effects/HitEffectLogic.h"

void QWorldMCHitCheck::check(double x, double y, double x2, double y2, const Value& area,
    const Ref<QGameSprite>& attacker, const Value& place, double interval)
{
    if (area["nhc"])
        return;
    const double now = Device::current().now();
    std::erase_if(m_hits, [](const Hit& hit) { return hit.attacker->isDispose; });
    auto known
        = std::ranges::find_if(m_hits, [&](const Hit& hit) { return hit.attacker == attacker && hit.place == place; });
    if (known != m_hits.end() && isSpared(area, interval, known->time, known->count))
        return;
    const auto [left, top, right, bottom] = PlacedArea::fromValue(place);
    const bool isPoint = x2 == 0 && y2 == 0;
    if (isPoint ? !QHitCheck::checkHitPoint2(left, top, right, bottom, x, y)
                : !QHitCheck::checkIsHit(x, y, x2, y2, left, top, right, bottom))
        return;
    if (known == m_hits.end())
        known = m_hits.insert(known, Hit{ attacker, place, 0, 0 });
    known->time = now;
    const int count = ++known->count;
    const Value owner = place["o"]["zm"]; // The one that has the area, not all that lies in its layer.
    const Ref<QMovieClip> clip = (owner.isAbsent() ? place["zm"] : owner).as<QMovieClip>();
    if (!clip)
        return;
    const Text sparks = SpriteAreas::checkOI("冲撞", area, count) ? "打击效果" : "刀打击效果";
    attacker->showAt(make<HitEffectLogic>()->start(attacker, area, clip, place, nullptr, nullptr, 4, 0, sparks, 0, 20),
        isPoint ? Point{ x, y } : QHitCheck::crossPoint(x, y, x2, y2, left, top, right, bottom));
    if (clip->ecq)
        if (const Value script = clip->ecq->getCurrQScript(); !script.isAbsent())
            tell([&] { script.call("onHit", { area, place, attacker }); }, {});
}
