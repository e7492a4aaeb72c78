/*
 * Checks the shell's general helpers, Tool_Function and Tool_ObjUtils, from calling functions and
 * creating objects by name to dates, plane geometry, window fitting and text messages. The fixture
 * collects console lines in a vector, because several helpers report a failure there and return a
 * fallback instead of throwing. Hero is the native class that the reflection tests create and
 * change, while the script tests load small classes of their own. Tests that need a platform or a
 * network create a HandDevice first and move it on frame by frame, so answers come at a known
 * step.
 */
#include "device/crypto.h"
#include "device/server.h"
#include "device/time_zone.h"
#include "display/quad.h"
#include "object/console.h"
#include "object/json.h"
#include "object/random.h"
#include "object/statics.h"
#include "script/parser/Script.h"
#include "shell/Config.h"
#include "shell/Handler.h"
#include "shell/Tool_Function.h"
#include "shell/Tool_ObjUtils.h"
#include "warnings.h"

#include <gtest/gtest.h>

namespace {

// A reflected class with one way to fail in each entry point: construct throws for the name
// "nobody", and setValue throws for a key other than "rank". That lets the tests see who catches
// the error and what is reported.
class Hero : public Object {
public:
    void construct(const Text& name, int level = 1)
    {
        if (name == "nobody")
            throw Error("no name");
        this->name = name;
        this->level = level;
    }
    // Serves keys that are no fields of Hero. The factor of 10 shows that a value came through
    // here: rank 2 ends as level 20, where a plain assignment would leave 2.
    void setValue(const Text& key, const Value& value)
    {
        if (key != "rank")
            throw Error("unknown");
        level = value.integer() * 10;
    }

    Text name;
    int level = 0;
};

class Functions : public testing::Test {
protected:
    Functions()
    {
        // The lambda holds this, so it must not stay installed longer than the fixture lives.
        Console::onLine = [this](std::string_view line) { lines.emplace_back(line); };
    }
    ~Functions() override
    {
        // The old receiver goes back before the members are destroyed; a line written later would
        // otherwise land in a vector that is gone.
        Console::onLine = old;
        Statics::reset(Lifetime::Run);
    }

    std::vector<std::string> lines;
    // Initialized before the constructor's body runs, so it holds the receiver from before the
    // test and not the lambda installed there.
    const std::function<void(std::string_view)> old = Console::onLine;
};

// The answer to what a phone or the server wrote in text.
Value read(const char* text) { return Tool_Function::onDecodeStringToAS(text); }

} // namespace

// Makes the class known by its name, which creation from the text "Hero" depends on. The listed
// members are those that can be reached by key, such as ["level"].
REFLECT(Hero, Object, name, level, setValue);

TEST_F(Functions, AreCalledWhateverTheirKind)
{
    const auto join = [](Arguments values) {
        const Ref<List> all = list();
        all->push(values);
        return all->join();
    };
    // A null function is no error: the call gives null, so callers may pass on an optional
    // callback unchecked.
    EXPECT_EQ(Tool_Function::onRunFunction(nullptr, { 1 }), Value(nullptr));
    EXPECT_EQ(Tool_Function::onRunFunction(Function(join), { 1, "a" }), Value("1,a"));
    // The handler's stored arguments come before those of the call: 0 and then 1, "a" are joined
    // to "0,1,a". Without arguments in the call only the stored 0 is left.
    const Ref<Handler> handler = make<Handler>(nullptr, join, list({ 0 }));
    EXPECT_EQ(Tool_Function::onRunFunction(handler, { 1, "a" }), Value("0,1,a"));
    EXPECT_EQ(Tool_Function::onRunFunction(handler), Value("0"));
    // An error from the called function reaches the caller; onRunFunction doesn't turn it into a
    // console line as onNewClass does.
    const Function throws([]() -> Value { throw Error("no"); });
    EXPECT_THROW(Tool_Function::onRunFunction(throws), Error);
}

TEST_F(Functions, CreateObjectsByClassAndName)
{
    expectWarning("初始化【Hero】类失败！no name");
    // A class may be given by its plain name, by a name with a package before "::", or as the
    // class itself. Level 5 proves that the arguments reach construct, since its default would
    // give 1.
    for (const Value& type : { Value("Hero"), Value("Games.Models::Hero"), Value(&classOf<Hero>()) })
        EXPECT_EQ(Value(Tool_Function::onNewClass(type, { "a", 5 }))["level"], Value(5));
    // An unknown name, a value that names no class and eight arguments for a construct that takes
    // two all give null, and they do so without a line on the console.
    EXPECT_FALSE(Tool_Function::onNewClass("Nobody"));
    EXPECT_FALSE(Tool_Function::onNewClass(5));
    EXPECT_FALSE(Tool_Function::onNewClass("Hero", { 1, 2, 3, 4, 5, 6, 7, 8 }));
    EXPECT_TRUE(lines.empty());
    // Here the class is found but construct throws. The error is caught, its message is appended
    // to the console line, and the caller gets null.
    EXPECT_FALSE(Tool_Function::onNewClass("Hero", { "nobody" }));
    EXPECT_EQ(lines, std::vector<std::string>{ "初始化【Hero】类失败！no name" });

    const Ref<Hero> hero = make<Hero>("a");
    // Text has no class name and gives a null Text, while the null value gives the word "null". A
    // class object answers with its own name, just as its instance does.
    const std::pair<Value, Text> names[] = { { "text", nullptr }, { record(), "Object" }, { list(), "Array" },
        { dictionary(), "Dictionary" }, { hero, "Hero" }, { &classOf<Hero>(), "Hero" }, { nullptr, "null" } };
    for (const auto& [value, name] : names)
        EXPECT_EQ(Tool_Function::getLastClassName(value), name) << name.view();
    EXPECT_TRUE(Tool_Function::isTypeOf(hero, &classOf<Object>()));
    EXPECT_FALSE(Tool_Function::isTypeOf(hero, &classOf<Sprite>()));
    // Null belongs to no class, not even to Object, so a true answer also means that there is an
    // object.
    EXPECT_FALSE(Tool_Function::isTypeOf(nullptr, &classOf<Object>()));
    EXPECT_TRUE(Tool_Function::isTypeOf(5, Class::named("Number")));
}

TEST_F(Functions, TakeScriptObjectsForWhatTheyExtend)
{
    // Panel extends a native class and has a destroyF that leaves a trace in released; Note has
    // neither, so it shows how the helpers treat a script object that is nothing on the screen.
    Script::LoadFromString("class Panel extends Sprite { var released = 0; function destroyF() { released = 1; } }");
    Script::LoadFromString("class Note { function Note() { } }");
    const Value panel = Script::New("Panel"), note = Script::New("Note");
    EXPECT_TRUE(Tool_Function::isTypeOf(panel, &classOf<Sprite>()));
    EXPECT_FALSE(Tool_Function::isTypeOf(panel, &classOf<DY>()) || Tool_Function::isTypeOf(note, &classOf<DY>()));
    // The name and the type test disagree for script objects: the name is "DY" although isTypeOf
    // denies that class. Code that needs to know what a script object is must ask isTypeOf.
    EXPECT_EQ(Tool_Function::getLastClassName(panel), "DY");
    // Note declares no such function, yet the answer is true. For a script object, a true answer
    // therefore doesn't prove that the function exists.
    EXPECT_TRUE(Tool_ObjUtils::hasFunction(note, "anything"));

    const Ref<Sprite> screen = make<Sprite>();
    Tool_Function::addChildF(screen, panel);
    EXPECT_EQ(screen->numChildren(), 1);
    // destroyF_One runs the script's own destroyF, which sets released to 1. Leaving the parent is
    // the separate task of destroyDisplayObj, after which the screen has no children.
    Tool_ObjUtils::destroyF_One(panel);
    EXPECT_EQ(panel["released"], Value(1));
    Tool_ObjUtils::destroyDisplayObj(panel);
    EXPECT_EQ(screen->numChildren(), 0);
    // Note is no display object and has no destroyF, so both calls must pass over it without
    // throwing.
    Tool_ObjUtils::destroyDisplayObj(note);
    EXPECT_EQ(Tool_ObjUtils::destroyF_One(note), Value(nullptr));
}

TEST_F(Functions, ConvertAndSetValues)
{
    expectWarning("强制转化位置类型");
    expectWarning("Hero->[object Hero]");
    // Conversion to int cuts towards zero, so -3.9 becomes -3. It ignores spaces around a text,
    // reads hexadecimal and keeps the low 32 bits, so 2^32 + 5 becomes 5. What can't be read
    // becomes 0, and undefined as "num" gives 0 too, not NaN.
    const std::tuple<Value, const char*, Value> cases[]
        = { { 3.9, "int", 3 }, { -3.9, "int", -3 }, { "12", "int", 12 }, { " 0x10 ", "int", 16 }, { "abc", "int", 0 },
              { nullptr, "int", 0 }, { Value(), "int", 0 }, { 0x1p32 + 5, "int", 5 }, { nullptr, "str", "null" },
              { Value(), "str", "undefined" }, { 1.5, "str", "1.5" }, { "1.5", "num", 1.5 }, { Value(), "num", 0 } };
    for (const auto& [value, type, converted] : cases)
        EXPECT_EQ(Tool_Function::onForceConvertType(value, type), converted) << value.toText().view() << " " << type;
    // An unknown type name leaves the value as it is and is reported on the console.
    EXPECT_EQ(Tool_Function::onForceConvertType("x", "bool"), Value("x"));
    // Taking the lines out empties the vector, so the count further down covers only what
    // onChangeValuesByDic writes.
    EXPECT_EQ(std::exchange(lines, {}), std::vector<std::string>{ "强制转化位置类型：bool" });

    const Ref<Hero> hero = make<Hero>("a");
    // name is a field and is set directly. rank and wings are none and go to setValue, which makes
    // 2 * 10 = 20 of the rank and throws for wings. That error becomes one console line and
    // doesn't keep the other two values from being set.
    Tool_Function::onChangeValuesByDic(hero, dictionary({ { "rank", 2 }, { "wings", 2 }, { "name", "b" } }));
    EXPECT_EQ(hero->level, 20);
    EXPECT_EQ(hero->name, "b");
    ASSERT_EQ(lines.size(), 1);
    EXPECT_NE(lines[0].find("执行【on修改属性ByDic】出错：wings"), std::string::npos);
}

TEST_F(Functions, ReadAndWriteDates)
{
    // A zone other than China's, one hour ahead of UTC, so that a helper using the wrong clock
    // gives a different result.
    const TimeZone berlin("CET-1");
    // China's clocks are eight hours ahead of UTC, and months count from 0 here. The hour may
    // become negative: midnight on 1 May is hour -8, which has to come out as 16:00 on 30 April.
    const auto inChina = [](int year, int month, int day, int hour, int minute, int second) {
        return Date::fromUTC({ year, month - 1, day, hour - 8, minute, second });
    };
    // NAN marks texts that give no date. A date written with 年月日 may stand alone and then means
    // midnight, whereas "2019-05-01" without a time is refused. An hour alone is not enough
    // either: "2019.5.1 7" falls back to midnight, and "2019年5月1日10时" gives nothing.
    const std::pair<const char*, double> cases[] = { { "2019年5月1日", inChina(2019, 5, 1, 0, 0, 0) },
        { "2019年5月1日10时20分", inChina(2019, 5, 1, 10, 20, 0) },
        { "2019年5月1日 10时20分30秒", inChina(2019, 5, 1, 10, 20, 30) },
        { "2019年5月1日10:20:30", inChina(2019, 5, 1, 10, 20, 30) },
        { "2019/5/1 10:20:30", inChina(2019, 5, 1, 10, 20, 30) }, { "2019.5.1 7", inChina(2019, 5, 1, 0, 0, 0) },
        { "2019-05-01 08:05", inChina(2019, 5, 1, 8, 5, 0) }, { "2019-05-01", NAN }, { "2019年5月1日10时", NAN },
        { "2019年5月", NAN }, { "tomorrow", NAN }, { "", NAN } };
    for (const auto& [text, time] : cases) {
        const Ref<Date> date = Tool_Function::onDate_String_to_Date(text);
        // NaN is not equal to itself, so a missing date and an expected NAN are both turned into
        // "none" before they are compared.
        EXPECT_EQ(date ? Value(date->time) : Value("none"), std::isnan(time) ? Value("none") : Value(time)) << text;
    }
    EXPECT_FALSE(Tool_Function::onDate_String_to_Date(nullptr));

    // Reading takes the text as China's time, but writing uses the device's zone: 17:05:03 in
    // China is 9:05:03 UTC and 10:05:03 here. The numbers are written without leading zeros.
    const Ref<Date> date = Date::at(inChina(2019, 5, 1, 17, 5, 3));
    EXPECT_EQ(Tool_Function::onDate_Data_to_String(date), "2019年5月1日10:5:3");
    EXPECT_EQ(Tool_Function::onDate_Data_to_String(date, false, false), "2019-5-110:5:3");
    EXPECT_EQ(Tool_Function::onDate_Data_to_String(nullptr), nullptr);
    // The count is in seconds and the date's time in milliseconds, hence 86400 becomes 86400000.
    // The call also writes the date to the console, as 0:0:0 and not as the 1:0:0 that the
    // device's zone would show.
    EXPECT_EQ(Tool_Function::onDate_int_to_Date(5, 86400)->time, 86400000);
    EXPECT_EQ(lines, std::vector<std::string>{ "1970年1月2日0:0:0" });
}

TEST_F(Functions, CountTimesByTheClocksOfChina)
{
    const TimeZone berlin("CET-1");
    const auto inChina = [](int day, int hour, int minute) {
        return Date::at(Date::fromUTC({ 2019, 4, day, hour - 8, minute, 0 }));
    };
    // In the device's zone evening and night are 16:30 and 17:30 of the same day. Only by China's
    // clocks does midnight lie between them.
    const Ref<Date> evening = inChina(1, 23, 30), night = inChina(2, 0, 30), morning = inChina(1, 0, 30);
    // Days are counted by the calendar and not by 24 hours: one hour over midnight is 1 day, 23
    // hours within a date are 0, and going back over midnight gives -1.
    EXPECT_EQ(Tool_Function::onDate_getBetween(evening, night, "天"), 1);
    EXPECT_EQ(Tool_Function::onDate_getBetween(morning, evening, "天"), 0);
    EXPECT_EQ(Tool_Function::onDate_getBetween(night, morning, "天"), -1);
    EXPECT_EQ(Tool_Function::onDate_getBetween(morning, evening, "周"), 0);

    EXPECT_EQ(Tool_Function::onDate_getBetween(evening, night), 1);
    EXPECT_EQ(Tool_Function::onDate_getBetween(evening, night, "分"), 60);
    // The result is signed: a second date that lies before the first gives a negative number, here
    // 23 hours of 60 minutes.
    EXPECT_EQ(Tool_Function::onDate_getBetween(evening, morning, "分"), -23 * 60);
    EXPECT_EQ(Tool_Function::onDate_getBetween(evening, night, "秒"), 3600);
}

TEST_F(Functions, KnowThePlane)
{
    EXPECT_EQ(Tool_Function::onColor_计算反色(0), 0x1FFFFFFu);
    // Alpha is the highest byte, followed by red, green and blue, so the green of 0x01020304 is 3.
    EXPECT_EQ(Tool_Function::onColor_argb(1, 2, 3, 4), 0x01020304u);
    EXPECT_EQ(Tool_Function::onColor_getGreen(0x01020304), 3);

    // Coordinates lose their fractions before the distance is taken: 3.9 and -4.9 count as 3 and
    // -4, which gives 5. The exact distance would be about 6.26.
    EXPECT_EQ(Tool_Function::onGetLengthBetweenPoint({ 0, 0 }, { 3.9, -4.9 }), 5);
    // Angles are whole degrees, clockwise from straight up, with y growing downwards: (5, 0) is 90
    // and (0, 5) is 180. A target less than one unit away on both axes falls on the start itself
    // and gives -1, so callers must not take the result for a direction unchecked.
    const std::tuple<double, double, int> angles[] = { { 0, -5, 0 }, { 5, 0, 90 }, { 0, 5, 180 }, { -5, 0, 270 },
        { 5, -5, 45 }, { 5, 5, 135 }, { -5, 5, 225 }, { -5, -5, 315 }, { 0.4, 0.4, -1 }, { -1, -100, 359 } };
    for (const auto& [x, y, angle] : angles)
        EXPECT_EQ(Tool_Function::onGetAngleBetweenPoint({ 0, 0 }, { x, y }), angle) << x << "," << y;

    // The segment comes first and the point last. (6, 3) lies on the same line but beyond the end,
    // and (2, 1.01) is off by a hundredth, so neither counts.
    EXPECT_TRUE(Tool_Function::on点IN线段(0, 0, 4, 2, 2, 1));
    EXPECT_FALSE(Tool_Function::on点IN线段(0, 0, 4, 2, 6, 3));
    EXPECT_FALSE(Tool_Function::on点IN线段(0, 0, 4, 2, 2, 1.01));
    EXPECT_TRUE(Tool_Function::on线段碰撞(0, 0, 2, 2, 2, 2, 4, 0)) << "they share an end";
    EXPECT_FALSE(Tool_Function::on线段碰撞(0, 0, 2, 0, 0, 1, 2, 1));
    // The segments leave a gap between x = 1 and x = 2 and still count as meeting. A true answer
    // for segments on the same line therefore doesn't prove a common point.
    EXPECT_TRUE(Tool_Function::on线段碰撞(0, 0, 1, 0, 2, 0, 3, 0)) << "on one line";

    const Ref<List> square = list({ Point{ 0, 0 }, Point{ 1, 0 }, Point{ 1, 1 }, Point{ 0, 1 } });
    // Of two opposite edges only one belongs to the polygon: x = 0 is outside and x = 1 inside. A
    // coordinate that is NaN is nowhere inside.
    const std::tuple<double, double, bool> places[]
        = { { 0.5, 0.5, true }, { 0, 0.5, false }, { 1, 0.5, true }, { 1.1, 0.5, false }, { NAN, 0.5, false } };
    for (const auto& [x, y, isInside] : places)
        EXPECT_EQ(Tool_Function::onPointInEclipse(square, nullptr, x, y), isInside) << x << "," << y;
    // The place may be given as a Point instead of two numbers, and a null polygon contains
    // nothing.
    EXPECT_TRUE(Tool_Function::onPointInEclipse(square, Point{ 0.5, 0.5 }));
    EXPECT_FALSE(Tool_Function::onPointInEclipse(nullptr, Point{ 0.5, 0.5 }));

    // Corners may also be a flat list of x and y in turn. These two bands form a cross in which no
    // corner of one lies within the other, so testing corners alone would miss the hit.
    const Ref<List> wide = list({ 0, 4, 10, 4, 10, 6, 0, 6 }), high = list({ 4, 0, 6, 0, 6, 10, 4, 10 });
    EXPECT_TRUE(Tool_Function::onHitTestEclipse(wide, high)) << "only their edges cross";
    EXPECT_TRUE(Tool_Function::onHitTestEclipse(wide, list({ 1, 5, 2, 5, 2, 5.5 }))) << "one lies in the other";
    EXPECT_FALSE(Tool_Function::onHitTestEclipse(wide, square));
}

TEST_F(Functions, FitWindowsToWhatTheDeviceShows)
{
    const auto text = [](const Rectangle& box) {
        return list({ std::round(box.x), std::round(box.y), std::round(box.width), std::round(box.height) })->join(" ");
    };
    // The places of a window of 1000 x 100 and of its back, the stage's size. A screen of 4:3 cuts the width, one of
    // 2:1 the height.
    const auto fit = [&](double shownWidth, double shownHeight, int type) {
        // onWindowFitScreen takes the visible size from this record, so it must be set before the
        // call.
        Config::stageScaleInfo = record({ { "屏幕w", shownWidth }, { "屏幕h", shownHeight } });
        const Ref<Sprite> root = make<Sprite>(), window = make<Sprite>();
        root->addChild(window);
        // The back fills the whole stage of 1136 x 640 and the content only a part of it, which
        // shows whether a type treats the two differently, as type 4 does.
        const Ref<DisplayObject> back = window->addChild(make<Quad>(1136, 640));
        const Ref<DisplayObject> content = window->addChild(make<Quad>(1000, 100));
        Tool_Function::onWindowFitScreen(window, type);
        return text(content->getBounds(nullptr)) + ", " + text(back->getBounds(nullptr));
    };
    // The first text is for 853 x 640, the second for 1136 x 568, so the factors are 0.751 and
    // 0.8875. Type 0 shrinks only the axis that is cut. Type 2 moves the window's origin to the
    // middle of the visible area, and type 3 also scales evenly by the smaller factor. Type 4
    // scales the content evenly and centres it, (1136 - 1008) / 2 = 64, while the back is
    // stretched over the visible area. Type 5 changes nothing.
    const std::tuple<int, const char*, const char*> cases[] = {
        { 0, "0 0 751 100, 0 0 853 640", "0 0 1000 89, 0 0 1136 568" },
        { 1, "0 80 751 75, 0 80 853 481", "0 -72 1000 100, 0 -72 1136 640" },
        { 2, "427 320 1000 100, 427 320 1136 640", "568 284 1000 100, 568 284 1136 640" },
        { 3, "427 320 751 75, 427 320 853 481", "568 284 888 89, 568 284 1008 568" },
        { 4, "0 80 751 75, 0 0 853 640", "64 0 888 89, 0 0 1136 568" },
        { 5, "0 0 1000 100, 0 0 1136 640", "0 0 1000 100, 0 0 1136 640" },
    };
    for (const auto& [type, onNarrow, onLow] : cases) {
        EXPECT_EQ(fit(640 * 4 / 3.0, 640, type), onNarrow) << type;
        EXPECT_EQ(fit(1136, 1136 / 2.0, type), onLow) << type;
    }
    // When the whole stage is visible, type 4 has nothing to scale or move either.
    EXPECT_EQ(fit(1136, 640, 4), "0 0 1000 100, 0 0 1136 640");
}

TEST_F(Functions, MakeTouchableAndFindPlaces)
{
    const Ref<Sprite> screen = make<Sprite>(), panel = make<Sprite>(), button = make<Sprite>();
    const Ref<Quad> other = make<Quad>(), label = make<Quad>();
    screen->addChild(panel);
    panel->addChild(button);
    panel->addChild(other);
    button->addChild(label);
    // All four start as not touchable, so what is touchable afterwards was made so by onTouchable.
    for (const Ref<DisplayObject>& object : std::initializer_list<Ref<DisplayObject>>{ panel, button, other, label })
        object->touchable(false);
    // The call works in both directions: on what the button contains, and on the panel around it,
    // which would otherwise keep touches from it. The sibling stays as it was.
    Tool_Function::onTouchable(button);
    EXPECT_TRUE(panel->touchable() && button->touchable() && label->touchable());
    EXPECT_FALSE(other->touchable());

    // Turning by 90 degrees takes (10, 0) to (0, 10), and moving the panel by 100 then makes it
    // (100, 10). The way back must give 10 again, within rounding.
    Tool_Function::onRotationF(panel, 90);
    panel->x(100);
    const Point place = Tool_Function::localToGlobal(button, 10, 0);
    EXPECT_NEAR(place.x, 100, 1e-9);
    EXPECT_NEAR(place.y, 10, 1e-9);
    EXPECT_NEAR(Tool_Function::globalToLocal(button, place.x, place.y).x, 10, 1e-9);
    EXPECT_EQ(Tool_Function::globalToLocal(nullptr, 3, 4), (Point{ 3, 4 }));

    // The object still has a parent, so adding it also moves it from the panel to the screen. A
    // null parent, as in the last call, is passed over without an error.
    Tool_Function::addChildF(screen, other);
    EXPECT_EQ(other->parent(), screen);
    Tool_Function::addChildF(nullptr, other);
}

TEST_F(Functions, ReadTokens)
{
    // Each value is a type name followed by its content, separated by "&"; arrays and dictionaries
    // put an int count first. As "&" separates the tokens, a text carries it as "＆" or "$", and
    // both are turned back.
    EXPECT_EQ(read("array&int&2&int&5&utf&a＆b$c").as<List>()->join(" "), "5 a&b&c");
    EXPECT_EQ(read("dict&int&1&utf&k&bool&1")["k"], Value(true));
    EXPECT_EQ(read("double&1.5"), Value(1.5));
    EXPECT_EQ(read("bytes&int&7"), Value("7"));
    // A known type without content gives null, an unknown type undefined.
    EXPECT_EQ(read("int"), Value(nullptr));
    EXPECT_EQ(read(nullptr), Value(nullptr));
    EXPECT_EQ(read("what&int"), Value());
    // An array that ends too early keeps the length it announced, and the places not filled are
    // undefined.
    const Value cut = read("array&int&3&int&1");
    EXPECT_EQ(cut.as<List>()->length(), 3);
    EXPECT_EQ(cut[2], Value());
    // The announced length comes from outside and must not decide alone how much memory is taken:
    // two billion entries with one value behind them have to stay a short list.
    EXPECT_LT(read("array&int&2000000000&int&1").as<List>()->length(), 100000);
}

TEST_F(Functions, AskTheDevice)
{
    HandDevice device;
    Tool_Function::onOpenNetURL("https://example.com/?a=1&b=2");
    EXPECT_EQ(device.openedAddresses, std::vector<std::string>{ "https://example.com/?a=1&b=2" });

    // A connection needs an interface that is active and whose name isn't one of those passed
    // over. Three active ones of that kind are still no connection; an active ppp0 beside them is.
    const std::pair<std::vector<NetworkInterface>, bool> cases[] = { { {}, false }, { { { "eth0", false } }, false },
        { { { "rndis0", true }, { "VMware 8", true }, { "Pseudo-Interface", true } }, false },
        { { { "lo", false }, { "rndis0", true }, { "ppp0", true } }, true } };
    for (const auto& [interfaces, isConnected] : cases) {
        device.interfaces = interfaces;
        EXPECT_EQ(Tool_Function::isNetConnected(), isConnected) << interfaces.size();
    }
}

TEST_F(Functions, SendACodeToAPhone)
{
    expectWarning("Can't load http");
    // The clock is in milliseconds, and the 999 at the end shows that the message's time is cut to
    // whole seconds, 1735732800.
    HandDevice device(HandDevice::Options{ .date = 1735732800999 });
    Server server(device);
    std::string answer, sent;
    server.onData = [&](Server::Peer& peer) {
        // A request may arrive in pieces. The answer waits until the received text ends with the
        // brace that closes the JSON body; otherwise sent could hold only a part.
        if (!peer.received.ends_with("}"))
            return;
        sent = peer.received;
        peer.send("HTTP/1.1 200 OK\r\n\r\n" + answer);
        // The answer names no length, so closing the connection is what marks its end.
        peer.socket.close();
    };
    Tool_Function::smsAddress = server.address("/send");
    Tool_Function::smsAppId = "1400";
    Tool_Function::smsTemplateId = "77";
    Tool_Function::smsAppKey = "0123";
    Value reply;
    const auto send = [&](const char* text) {
        answer = text;
        // The random number has to be fed before the call that uses it; 0.123456 becomes 12345 in
        // the message.
        Random::feed({ 0.123456 });
        Tool_Function::sendSME_checkPhoneNumber(Function([&](const Value& value) { reply = value; }), "138", "9876");
        device.step(3);
    };
    send("{\"errmsg\":\"OK\"}");
    EXPECT_EQ(reply["结果"], Value(true));
    EXPECT_TRUE(sent.starts_with("POST /send?sdkappid=1400&random=12345 "));
    // The body begins after the empty line, whose four characters are skipped.
    const Value message = parseJson(sent.substr(sent.find("\r\n\r\n") + 4));
    // The signature covers the same random number and time that are sent along. If the helper drew
    // a second number for it, the two would no longer match.
    EXPECT_EQ(message["sig"], Value(Crypto::sha256("appkey=0123&random=12345&time=1735732800&mobile=138")));
    EXPECT_EQ(message["tel"]["mobile"], Value("138"));
    EXPECT_EQ(message["params"][0], Value("9876"));
    EXPECT_EQ(message["tpl_id"], Value(77));

    // An answer that isn't JSON counts as a failure, and its raw text becomes the reason.
    send("no credit");
    EXPECT_EQ(reply["结果"], Value(false));
    EXPECT_EQ(reply["失败原因"], Value("no credit"));
    // Nothing answers at this address, so there is no text to give as the reason and it is null.
    // The warning expected at the start belongs to this case.
    Tool_Function::smsAddress = "http://127.0.0.1:1/";
    send("");
    EXPECT_EQ(reply["失败原因"], Value(nullptr));
}
