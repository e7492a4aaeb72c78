#include "engine/sprites/ai/Attack.h"

#include "engine/sprites/BasicPerson.h"

#include <set>

static std::vector<Value> namesIn(const Text& text)
{
    return text.isEmpty() ? std::vector<Value>() : text.characters()->split("|")->items;
}

Attacks attacksFrom(const Text& labels, const Text& pauses)
{
    const std::vector<Value> names = namesIn(labels), times = namesIn(pauses);
    Attacks all;
    for (const Value& label : names) {
        all.push_back(std::make_shared<Attack>());
        all.back()->label = label.text();
        if (all.size() <= times.size())
            all.back()->cd = times[all.size() - 1].integer();
    }
    return all;
}

void Attack::add(const Value& strike, double halfWidth)
{
    const double x = strike["x"].number(), y = strike["y"].number();
    const double x2 = x + strike["w"].number(), y2 = y + strike["h"].number();
    const auto [near, far] = std::minmax({ std::abs(x), std::abs(x2) });
    minX = std::abs(halfWidth - near);
    maxX = std::abs(halfWidth - far);
    const bool isWide = std::floor(maxX / halfWidth) > 6;
    if (strike["nhc"]) { // It alone says where the blow is of use.
        area = nullptr;
        isCross = isFar = false;
    }
    isFar = isFar || isWide;
    isCross = isCross || strike["isCross"];
    const auto edge = [&](const char* key) { return area->get(key).number(); };
    const PlacedArea whole = !area ? PlacedArea{ x, y, x2, y2 }
                                   : PlacedArea{ std::min(x, edge("x")), std::min(y, edge("y")),
                                         std::max(x2, edge("x2")), std::max(y2, edge("y2")) };
    area = whole.toValue().to<Ref<Map>>();
}

bool measure(const Attacks& attacks, BasicPerson& person)
{
    const Value clip = person.qcs ? person.qcs->mcObj : person.mcObj, areas = clip["areaObject"];
    if (!areas.as<Map>())
        return false;
    const double halfWidth = std::trunc(person.width() / 2) / std::abs(person.scaleX());
    std::set<std::string> fixed; // Labels of which one area is all that counts.
    const auto addAll = [&](const Value& frame) {
        const auto* own = frame.as<List>();
        const std::vector<Value> strikes = own ? own->items : std::vector<Value>();
        for (auto strike = strikes.rbegin(); strike != strikes.rend(); ++strike) {
            const Text label = (*strike)["l"].text();
            const auto attack
                = std::find_if(attacks.rbegin(), attacks.rend(), [&](const auto& one) { return one->label == label; });
            const Value record = person.getLabelObj(label);
            if (!SpriteAreas::isStrike(*strike) || attack == attacks.rend() || record.isAbsent() || record["anc"]
                || fixed.contains(label.string()))
                continue;
            (*attack)->add(*strike, halfWidth);
            if ((*strike)["nhc"])
                fixed.insert(label.string());
        }
    };
    if (person.qcs) { // A skeleton counts its frames anew in each label.
        for (const auto& [label, frames] : *areas.as<Map>())
            if (const auto* own = frames.as<Map>())
                for (const auto& [frame, list] : *own)
                    addAll(list);
    } else {
        for (int frame = 0; frame < person.totalFrame(); ++frame)
            addAll(areas[frame]);
    }
    return true;
}
