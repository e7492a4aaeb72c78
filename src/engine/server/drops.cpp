#include "engine/server/drops.h"

#include "engine/server/records.h"
#include "object/random.h"

// Takes a row by its weight, and leaves it out of the next draws. Undefined when there is none left.
static Value draw(std::vector<Value>& rows)
{
    const auto weightOf = [](const Value& row) { return std::max(0, amountOf(row["snum"])); };
    double all = 0;
    for (const Value& row : rows)
        all += weightOf(row);
    double place = Random::next() * all;
    for (auto row = rows.begin(); row != rows.end(); ++row)
        if ((place -= weightOf(*row)) < 0) {
            const Value drawn = *row;
            rows.erase(row);
            return drawn;
        }
    return {};
}

Value drawDrops(const Value& table)
{
    const auto* given = table.as<List>();
    std::vector<Value> rows = given ? given->items : std::vector<Value>();
    const auto counted = std::ranges::find_if(rows, [](const Value& row) { return amountOf(row["rnum"]) != 0; });
    const int draws = counted == rows.end() ? 1 : amountOf((*counted)["rnum"]);
    const Ref<List> found = list();
    for (int count = 0; count < draws && !rows.empty(); ++count) {
        const Value drawn = draw(rows);
        if (drawn.isAbsent())
            break;
        if (drawn["pid"].isAbsent())
            continue;
        if (drawn["num"].isAbsent())
            drawn.set("num", 1);
        found->add(drawn);
    }
    return found->length() > 0 ? Value(found) : Value(nullptr);
}
