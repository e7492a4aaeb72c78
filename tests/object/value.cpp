#include "object/bytes.h"
#include "object/date.h"
#include "object/json.h"
#include "object/random.h"
#include "object/serial.h"
#include "object/statics.h"

#include <gtest/gtest.h>

#include <cmath>

TEST(Value, ComparesWithAndWithoutConversion)
{
    const std::tuple<Value, Value, bool, bool> cases[] = { // strictly, loosely
        { 1, 1.0, true, true }, { 1, "1", false, true }, { nullptr, Value(), false, true },
        { 0, nullptr, false, false }, { "", 0, false, true }, { true, 1, false, true }, { "a", "a", true, true },
        { NAN, NAN, false, false }, { list({ 1 }), list({ 1 }), false, false }, { list({ 1 }), "1", false, true }
    };
    for (const auto& [a, b, strictly, loosely] : cases) {
        EXPECT_EQ(a == b, strictly) << a.toText().view() << " and " << b.toText().view();
        EXPECT_EQ(a.looselyEquals(b), loosely) << a.toText().view() << " and " << b.toText().view();
    }
}

TEST(Value, ReadsNothingFromNothing)
{
    const Value absent = Value(nullptr)["a"]["b"];
    EXPECT_TRUE(absent.isUndefined());
    EXPECT_TRUE(std::isnan(absent.number()));
    EXPECT_EQ(absent.integer(), 0);
    EXPECT_FALSE(absent.text());
    EXPECT_THROW(absent.set("a", 1), Error);
}

TEST(Value, ReadsItemsAndEntriesByNumber)
{
    EXPECT_EQ(Value(list({ "a" }))[0], "a");
    EXPECT_EQ(Value(record({ { 0, "b" } }))[0], "b");
    EXPECT_TRUE(Value(list({ "a" })).has("0") && Value(record({ { 0, "b" } })).has(0));
    EXPECT_FALSE(Value(record()).has("toString")) << "only an entry counts, as in reading";
}

TEST(Map, HasOneEntryForANumberAndItsText)
{
    for (const Ref<Map>& map : { record(), dictionary() }) {
        map->set(3, "a");
        map->set("3", "b");
        map->set("03", "c");
        map->set(1.5, "d");
        EXPECT_EQ(map->size(), 3);
        EXPECT_EQ(map->get(3), "b");
        EXPECT_EQ(map->get("03"), "c");
        EXPECT_EQ(map->get("1.5"), "d");
        EXPECT_EQ(map->keyAt(0).isNumber(), map->isDictionary()) << "only a dictionary keeps the kind";
    }
}

TEST(Map, KeepsTheOrderOfInsertion)
{
    const Ref<Map> map = record();
    for (int index = 100; index > 0; --index)
        map->set(index, index);
    for (int index = 2; index <= 100; index += 2)
        EXPECT_TRUE(map->remove(index));
    map->set("last", 0);
    EXPECT_EQ(map->size(), 51);
    int expected = 99;
    for (const auto& [key, value] : *map) {
        EXPECT_EQ(key.toText(), expected > 0 ? Value(expected).toText() : Text("last"));
        expected -= 2;
    }
    EXPECT_TRUE(map->get(2).isUndefined());
}

TEST(Map, FindsItsEntriesHoweverItGrewAndShrank)
{
    const Ref<Map> map = dictionary();
    int next = 0; // An entry of each round stays, so that gaps are left behind.
    for (const int count : { 8, 9, 20, 3, 8, 8, 40, 8, 1, 9 }) {
        for (int index = 0; index < count; ++index)
            map->set("key" + std::to_string(next + index), index);
        EXPECT_TRUE(map->get("nothing").isUndefined());
        for (int index = 0; index < count; ++index)
            EXPECT_EQ(map->get("key" + std::to_string(next + index)), index);
        for (int index = 1; index < count; ++index)
            EXPECT_TRUE(map->remove("key" + std::to_string(next + index)));
        next += count;
    }
    EXPECT_EQ(map->size(), 10);
}

TEST(Map, HasOneEntryForEachKindOfNothing)
{
    const Ref<Map> map = dictionary();
    for (int round = 0; round < 2; ++round)
        for (const Value& key : std::initializer_list<Value>{ nullptr, Value(), true, NAN })
            map->set(key, round);
    EXPECT_EQ(map->size(), 4);
    EXPECT_EQ(map->get(Value(nullptr)), 1);
}

TEST(Map, CanBeEmptiedDuringAWalk)
{
    const Ref<Map> map = record({ { "a", 1 }, { "b", 2 }, { "c", 3 } });
    std::string seen;
    for (const auto& [key, value] : *map) {
        map->remove(key);
        seen += key.toText().string() + value.toText().string();
    }
    EXPECT_EQ(seen, "a1b2c3");
    EXPECT_EQ(map->size(), 0);
}

TEST(Map, TakesObjectsByIdentity)
{
    const Ref<List> one = list(), other = list();
    const Ref<Map> map = dictionary({ { one, 1 }, { other, 2 } });
    EXPECT_EQ(map->get(one), 1);
    EXPECT_EQ(map->get(other), 2);
    EXPECT_TRUE(map->get(list()).isUndefined());
}

TEST(List, WorksAsScriptsExpect)
{
    const Value items = list({ 10, 9, "b", 1 });
    EXPECT_EQ(items["length"], 4);
    EXPECT_EQ(items["1"], 9);
    EXPECT_EQ(items.call("splice", { 1, 2, "x", "y", "z" }).toText(), "9,b");
    EXPECT_EQ(items.toText(), "10,x,y,z,1");
    items.set(7, "far");
    EXPECT_EQ(items["length"], 8);
    EXPECT_THROW(items.set(1e9, 1), Error);
    EXPECT_EQ(Value(list({ 10, 9, 1 })).call("sort", {}).toText(), "1,10,9");
    EXPECT_EQ(Value(list({ 10, 9, 1 })).call("sort", { 16 }).toText(), "1,9,10");
    const Function descending = [](double a, double b) { return b - a; };
    EXPECT_EQ(Value(list({ 9, 10, 1 })).call("sort", { descending }).toText(), "10,9,1");
}

TEST(List, BecomesATextThoughItHoldsItself)
{
    const Ref<List> ring = list({ 1, 2 });
    ring->add(ring);
    ring->add(ring);
    EXPECT_EQ(Value(ring).toText(), "1,2,,");
    ring->items.clear();
}

TEST(List, SortsWithAnOrderThatContradictsItself)
{
    std::vector<int> items(1000);
    for (int index = 0; index < 1000; ++index)
        items[index] = index;
    sortStably(items, [](int a, int b) { return (a * 7919 + b) % 3 != 0; });
    std::sort(items.begin(), items.end());
    EXPECT_EQ(items[999], 999) << "nothing is lost";
}

TEST(Date, ReadsAndWritesFields)
{
    const double time = Date::fromUTC({ 2025, 0, 31, 23, 59, 58, 7 });
    EXPECT_EQ(time, 1738367998007);
    EXPECT_EQ(Date::at(time)->getUTCDate(), 31);
    EXPECT_EQ(Date::at(time)->getMilliseconds(), 7);
    EXPECT_EQ(Date::fromLocal({ 2025, 12, 1 }), Date::fromLocal({ 2026, 0, 1 })) << "a month too many is next year's";
    EXPECT_EQ(Value(Date::at(5)).number(), 5);
    EXPECT_EQ(Date::at(NAN)->getFullYear() + Date::at(NAN)->getTimezoneOffset(), 0);
    EXPECT_EQ(Date::at(NAN)->toText(), "Invalid Date");
}

TEST(Json, ReadsAndWrites)
{
    const char* text = R"({"b":[1,2.5,null,true,"金\n\"\u0001"],"a":{}})";
    EXPECT_EQ(writeJson(parseJson(text)), text);
    EXPECT_EQ(writeJson(record({ { "a", Value() }, { "b", NAN }, { "c", Function([] {}) } })), R"({"b":null})");
    for (const char* damaged : { "", "{", "[1,]", "{\"a\" 1}", "\"\xFF\"" })
        EXPECT_THROW(parseJson(damaged), Error) << damaged;
    EXPECT_THROW(parseJson(std::string(100000, '[')), Error);
    EXPECT_EQ(parseJson(writeJson(Text("a𝄞").substring(0, 2))), "a\uFFFD") << "a text that was cut inside a pair";
    const Ref<List> self = list();
    self->add(self);
    EXPECT_THROW(writeJson(self), Error);
    self->items.clear();
}

struct Place {
    Value toValue() const { return record({ { "x", x } }); }
    static Place fromValue(const Value& value) { return { value["x"].integer() }; }

    int x;
};

class Saved final : public Object {
public:
    void construct(int x = 0) { place.x = x; }

    int level = 3;
    Text name = "阿尔";
    Place place{ 0 };
};
REFLECT(Saved, Object, level, name, place);

TEST(Json, ReadsTheLargestWholeNumbersThatItWrites)
{
    for (const double number : { 1e18, 0x1p63, 1e20, -1e20, 1e21 })
        EXPECT_EQ(parseJson(writeJson(number)), number) << writeJson(number);
}

TEST(Serial, RestoresWhatItWrote)
{
    const Ref<List> shared = list({ 1, -1.5, "金", "金", Value(), nullptr, false, 1e300 });
    const Ref<Map> given
        = dictionary({ { 1, shared }, { "b", shared }, { "date", Date::at(77) }, { "object", make<Saved>() } });
    given->set("self", given);
    given->set("bytes", make<Bytes>("\xFF\x01"));
    for (const Value& copy : { deserialize(serialize(given)), deepCopy(given) }) {
        EXPECT_EQ(copy[1], copy["b"]) << "what is shared stays shared";
        EXPECT_NE(copy[1], Value(shared));
        EXPECT_EQ(copy["self"], copy);
        EXPECT_EQ(writeJson(copy[1]), writeJson(shared));
        EXPECT_EQ(copy["date"].number(), 77);
        EXPECT_EQ(writeJson(copy["object"]), R"({"level":3,"name":"阿尔","place":{"x":0}})");
        EXPECT_EQ(copy["bytes"].as<Bytes>()->data, "\xFF\x01");
        EXPECT_TRUE(copy.as<Map>()->isDictionary());
        copy.as<Map>()->clear();
    }
    given->clear();
    const Value half = Text("𝄞").substring(0, 1);
    EXPECT_EQ(deserialize(serialize(half)), half);
}

TEST(Serial, TellsApartWhatIsMadeAnewAtEachReading)
{
    const Ref<List> given = list();
    for (int x = 0; x < 100; ++x)
        given->add(make<Saved>(x));
    for (const Value& copy : { deserialize(serialize(given)), deepCopy(given) })
        for (int x = 0; x < 100; ++x)
            EXPECT_EQ(copy[x]["place"]["x"], x);
}

TEST(Serial, RefusesDamagedBytes)
{
    const std::string whole = serialize(record({ { "a", list({ 1, 2.5, "text" }) }, { "b", Date::at(1) } }));
    for (std::size_t size = 0; size < whole.size(); ++size)
        EXPECT_THROW(deserialize(whole.substr(0, size)), Error) << size;
    for (std::size_t at = 4; at < whole.size(); ++at)
        for (int change = 1; change < 256; change += 7) {
            std::string damaged = whole;
            damaged[at] = static_cast<char>(damaged[at] ^ change);
            try {
                const Value read = deserialize(damaged);
                if (read.as<Map>()) // The map may hold itself now.
                    read.as<Map>()->clear();
            } catch (const Error&) {
            }
        }
}

namespace {
int setting = 5;
int counter = 1;
const Statics restarted(Lifetime::Restart, setting);
const Statics kept(Lifetime::Run, counter);
} // namespace

TEST(Statics, LiveAsLongAsTheySay)
{
    setting = counter = 9;
    Statics::reset(Lifetime::Restart);
    EXPECT_EQ(setting, 5);
    EXPECT_EQ(counter, 9);
    Statics::reset(Lifetime::Run);
    EXPECT_EQ(counter, 1);
}

TEST(Random, RepeatsForASeed)
{
    Random::seed(7);
    const double first = Random::next();
    Random::seed(7);
    EXPECT_EQ(Random::next(), first);
    Random::feed({ 0.25, 0.999 });
    EXPECT_EQ(Random::next(), 0.25);
    EXPECT_EQ(Random::below(10), 9);
}
