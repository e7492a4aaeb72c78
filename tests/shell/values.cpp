/*
 * Checks the helpers that work on dynamically typed values: releasing, copying, comparing,
 * merging, pooling, sorting and filtering them. The fixture holds three objects that count their
 * releases, so a test can tell from the sums whether something was released too often or not at
 * all. Pools, random numbers and the display are reached through statics and not through the
 * fixture, which is why it resets the run's statics after each test. Most expectations within a
 * test build on the state left by the lines before them, so their order matters.
 */
#include "assets/atlas/Swf.h"
#include "assets/atlas/SwfMovieClip.h"
#include "device/hand/hand_device.h"
#include "display/filter.h"
#include "display/mesh_style.h"
#include "display/particle/particle_system.h"
#include "display/stage.h"
#include "object/random.h"
#include "object/stack.h"
#include "object/statics.h"
#include "shell/Config.h"
#include "shell/MyPools.h"
#include "shell/Tool_ArrayUtils.h"
#include "shell/Tool_DictionUtils.h"
#include "shell/Tool_Function.h"
#include "shell/Tool_ObjUtils.h"

#include <gtest/gtest.h>

namespace {

// Stands for an object that owns something: it counts how often destroyF is called instead of
// freeing anything.
class Resource : public Object {
public:
    void destroyF() { ++releases; }
    int releases = 0;
};
// The same counter as a display object. Its destroyF does not take it off its parent, so a test
// can see whether the helper does.
class ResourceSprite : public Sprite {
public:
    void destroyF() { ++releases; }
    int releases = 0;
};

class Values : public testing::Test {
protected:
    // The body of a destructor runs before the members go, so the three resources are still alive
    // while the statics are reset.
    ~Values() override { Statics::reset(Lifetime::Run); }

    Ref<Resource> first = make<Resource>(), second = make<Resource>(), third = make<Resource>();
};

} // namespace

REFLECT(Resource, Object, releases);
REFLECT(ResourceSprite, Sprite, releases);

TEST_F(Values, AreReleasedWithAllThatTheyHold)
{
    // A number comes back as 0 and the other plain kinds as null. A class is passed through as
    // well, without being taken for an object to release.
    EXPECT_EQ(Tool_ObjUtils::destroyF_One(5), Value(0));
    for (const Value& value : { Value("a"), Value(nullptr), Value(), Value(true), Value(&classOf<Resource>()) })
        EXPECT_EQ(Tool_ObjUtils::destroyF_One(value), Value(nullptr)) << value.toText().view();

    // The resources sit at three depths: one in the list, one in a list inside it and one as a key
    // of the map. The map also holds itself, so the release has to end in spite of the cycle, and
    // the sum of 3 shows that nothing was counted twice.
    const Ref<List> items = list({ 1, first, list({ second }) });
    const Ref<Map> map = dictionary({ { third, items } });
    map->set("self", map);
    Tool_ObjUtils::destroyF_One(map);
    EXPECT_EQ(map->size(), 0);
    EXPECT_EQ(items->length(), 0);
    EXPECT_EQ(first->releases + second->releases + third->releases, 3);

    // Here destroy releases what the references hold and also empties the references themselves.
    // The first two resources had one release each, and one more for each makes 4.
    Ref<List> member = list({ first });
    Ref<Resource> other = second;
    destroy(member, other);
    EXPECT_FALSE(member || other);
    EXPECT_EQ(first->releases + second->releases, 4);

    const Ref<Map> record = ::record({ { "a", first } });
    Tool_ObjUtils::onClearObj(record);
    EXPECT_EQ(record->size(), 0);
    EXPECT_EQ(first->releases, 3);
}

TEST_F(Values, OnTheDisplayLeaveIt)
{
    // The plain quad is taken off its parent by the helper. The sprite that has a destroyF is only
    // told to release itself, and as this one merely counts, it remains as the single child.
    const Ref<Sprite> parent = make<Sprite>();
    const Ref<DisplayObject> quad = parent->addChild(make<Quad>());
    const Ref<ResourceSprite> own = make<ResourceSprite>();
    parent->addChild(own);
    Tool_ObjUtils::destroyF_One(list({ quad, own }));
    EXPECT_EQ(parent->numChildren(), 1) << "one with its own destroyF leaves by itself";
    EXPECT_EQ(own->releases, 1);

    // Both removals are checked by one sum: own must leave parent, and quad must leave own.
    own->addChild(quad);
    Tool_ObjUtils::destroyOrgSpr(own);
    EXPECT_EQ(parent->numChildren() + own->numChildren(), 0);

    // A running particle system is held in two places, the display's clock and its parent.
    // Releasing it has to undo both, or the clock would go on advancing it.
    HandDevice device;
    Config::NowGpu = make<GpuDisplay>(nullptr, Rectangle(), 1136, 640);
    const Ref<ParticleSystem> sparks = make<ParticleSystem>(make<ParticleDefinition>(), nullptr);
    parent->addChild(sparks);
    Config::NowGpu->clock->add(sparks);
    Tool_ObjUtils::destroyF_One(sparks);
    EXPECT_FALSE(Config::NowGpu->clock->contains(sparks) || sparks->parent());
}

TEST_F(Values, TellWhetherTheyHaveAFunction)
{
    // A field of that name is not enough, the member has to be callable. A record counts too when
    // a function is stored under the key.
    EXPECT_TRUE(Tool_ObjUtils::hasFunction(first, "destroyF"));
    EXPECT_FALSE(Tool_ObjUtils::hasFunction(first, "releases"));
    EXPECT_FALSE(Tool_ObjUtils::hasFunction(record(), "destroyF"));
    EXPECT_TRUE(Tool_ObjUtils::hasFunction(record({ { "f", bind<&Resource::destroyF>(first.get()) } }), "f"));
    EXPECT_FALSE(Tool_ObjUtils::hasFunction(nullptr, "destroyF"));
}

TEST_F(Values, AreCopiedDeep)
{
    // Containers are copied at each level, while other objects such as the resource are shared
    // with the source. The inner dictionary becomes a record in the copy, yet the two still
    // compare as equal.
    const Ref<Map> inner = dictionary({ { 3, "x" } });
    const Ref<Map> source = record({ { "list", list({ inner }) }, { "object", first } });
    const Value copy = Tool_ObjUtils::CopyF(source);
    EXPECT_TRUE(Tool_ObjUtils::isEqual(copy, source));
    EXPECT_EQ(copy["object"], Value(first));
    EXPECT_FALSE(copy["list"][0] == Value(inner));
    EXPECT_FALSE(copy["list"][0].as<Map>()->isDictionary());

    // Unlike the release above, copying does not notice a cycle and recurses until the stack limit
    // throws.
    inner->set("self", inner);
    EXPECT_THROW(Tool_ObjUtils::CopyF(inner), StackError);
    inner->clear(); // The map would else hold itself for ever.

    EXPECT_TRUE(Tool_DictionUtils::copyDic(record({ { "a", list() } }))->isDictionary());
    EXPECT_FALSE(Tool_DictionUtils::copyDic(nullptr));
    EXPECT_FALSE(Tool_ArrayUtils::copyArr(nullptr));
    // The conversion turns a record nested directly in a record into a dictionary, but keeps a
    // list as the same object, so the records inside the list stay records.
    const Ref<List> records = list({ record() });
    const Ref<Map> converted = Tool_DictionUtils::生成Dic_FromObj(record({ { "a", record() }, { "b", records } }));
    EXPECT_TRUE(converted->isDictionary() && converted->get("a").as<Map>()->isDictionary());
    EXPECT_EQ(converted->get("b"), Value(records));
    EXPECT_FALSE(records->at(0).as<Map>()->isDictionary());
}

TEST_F(Values, AreEqualByContent)
{
    // Numbers may differ a little: 0.000001 still counts as equal, 0.0001 does not. Text equals
    // the number it spells, null equals an absent value but not 0, and a key that holds null
    // differs from a missing key.
    const std::tuple<Value, Value, bool> cases[] = { { 1, 1.000001, true }, { 1, 1.0001, false }, { "1", 1, true },
        { true, false, false }, { nullptr, Value(), true }, { nullptr, 0, false }, { first, second, false },
        { first, first, true }, { list({ 1, "a" }), list({ 1.000001, "a" }), true },
        { list({ 1 }), list({ 1, 2 }), false }, { list({ 1 }), 1, false },
        { record({ { "a", list({ 1 }) } }), dictionary({ { "a", list({ 1 }) } }), true },
        { record({ { "a", nullptr } }), record(), false }, { record({ { "a", 1 } }), record({ { "b", 1 } }), false } };
    for (const auto& [a, b, isEqual] : cases)
        EXPECT_EQ(Tool_ObjUtils::isEqual(a, b), isEqual) << a.toText().view() << " " << b.toText().view();
}

TEST_F(Values, AddUp)
{
    // Numbers under the same key are added, 5 + 3 = 8, while text gives way to the new value and a
    // null target simply takes it. A null in the source creates no key, and the list arrives as a
    // copy. That leaves hp, name, mp and list, hence the length of 4.
    const Ref<Map> target = record({ { "hp", 5 }, { "name", "a" }, { "mp", nullptr } });
    const Ref<List> items = list({ 1 });
    Tool_ObjUtils::onComboObject(
        target, record({ { "hp", 3 }, { "name", 7 }, { "mp", 2 }, { "none", nullptr }, { "list", items } }), true);
    EXPECT_EQ(target->get("hp"), Value(8));
    EXPECT_EQ(target->get("name"), Value(7));
    EXPECT_EQ(target->get("mp"), Value(2));
    EXPECT_FALSE(target->has("none"));
    EXPECT_FALSE(target->get("list") == Value(items));
    EXPECT_EQ(Tool_ObjUtils::getLengthOfObject(target), 4);
    EXPECT_EQ(Tool_ObjUtils::onGetValueFromObjAndDelete(target, "hp"), Value(8));
    EXPECT_FALSE(target->has("hp"));
}

TEST_F(Values, AreKeptInPools)
{
    const Ref<MyPools> pools = MyPools::getInstance();
    pools->registF("buff", 2);
    // The second return of first is ignored, so it takes up no room. First and second then fill
    // the two places, and third is released at once.
    for (const Ref<Resource>& item : { first, first, second, third })
        pools->returnToPool("buff", item);
    EXPECT_EQ(third->releases, 1) << "there is room for two";
    EXPECT_EQ(pools->getFromPool("buff"), Value(first));
    EXPECT_EQ(pools->getFromPool("buff"), Value(second)) << "what comes back twice is kept once";
    EXPECT_EQ(pools->getFromPool("buff"), Value(nullptr));
    pools->returnToPool("buff", first);
    // Registering a pool again releases what it held, which is the first release of this object.
    // An item returned to an unknown pool is released immediately.
    pools->registF("buff");
    EXPECT_EQ(first->releases, 1);
    pools->returnToPool("missing", second);
    EXPECT_EQ(second->releases, 1);

    pools->registF("Array", 1);
    pools->registF("Object", 1);
    // Two lists are released but the pool has room for one. That room is free again after the next
    // request, so the new list was served from the pool although held stays empty.
    const Ref<List> held = list({ 1, list({ 2 }) });
    Tool_ObjUtils::destroyF_One(held);
    EXPECT_FALSE(pools->hasRoom("Array"));
    EXPECT_EQ(Tool_ArrayUtils::getNewArrayFromPool({ 1, 2, 3 })->join(), "1,2,3");
    EXPECT_EQ(held->length(), 0) << "who still holds a released list does not see it filled again";
    EXPECT_TRUE(pools->hasRoom("Array"));
    Tool_ObjUtils::destroyF_One(record({ { "a", record() } }));
    // Keys and values alternate in the argument: a gets 1, and the last b has no value but still
    // makes an entry, hence 2.
    EXPECT_EQ(Tool_ObjUtils::getNewObjectFromPool({ "a", 1, "b" })->size(), 2);

    // This resource was released once before for lack of room, so the count ends at 2. After
    // destroyF the pools are not used again: getInstance gives another object.
    pools->returnToPool("buff", third);
    pools->destroyF();
    EXPECT_EQ(third->releases, 2);
    EXPECT_FALSE(MyPools::getInstance() == pools);
}

TEST_F(Values, InListsAreOrderedAndRemoved)
{
    // Duplicates are judged by type as well as value: 3.0 is the same as 3, but the text "3" is
    // not. The same strictness lets the text "3" be removed while "1" is not found, since only the
    // number 1 is left.
    const Ref<List> numbers = list({ 3, "3", 3, 1, 3.0, 1 });
    Tool_ArrayUtils::onRemoveLoopNumber(numbers);
    EXPECT_EQ(numbers->join(), "3,3,1");
    EXPECT_TRUE(Tool_ArrayUtils::onSerchAndRemove(numbers, "3"));
    EXPECT_FALSE(Tool_ArrayUtils::onSerchAndRemove(numbers, "1"));
    EXPECT_FALSE(Tool_ArrayUtils::onSerchAndRemove(nullptr, 1));
    EXPECT_EQ(numbers->at(0), Value(3));

    const Ref<List> shuffled = list({ "a", "b", "c", "d" });
    // Feeding fixed draws makes the shuffle repeatable, so its result can be compared as text.
    Random::feed({ 0.5, 0.99, 0, 0 });
    Tool_ArrayUtils::onRadomSort(shuffled);
    EXPECT_EQ(shuffled->join(), "c,d,a,b");

    // The comparison functions are looked up by name on the class, as a dynamic caller would do
    // it.
    const Value lists = &classOf<Tool_ArrayUtils>();
    EXPECT_EQ(list({ 2, 1, 2 })->sort(lists["onNumber_SmallToBig"])->join(), "1,2,2");
    EXPECT_EQ(list({ 2, 1, 2 })->sort(lists["onNumber_BigToSmall"])->join(), "2,2,1");

    // Digits come first, then Latin letters with case deciding only between otherwise equal names,
    // then full-width letters, then Chinese. Common characters follow their pinyin (a, jin, yi,
    // zhang), while the rare 亍 and 龘 come last in spite of their readings chu and da.
    const Ref<List> names
        = list({ "张", "b", "金币", "ab", "a张", "金", "B1", "abc", "阿", "一", "亍", "aB", "1", "Ｂ", "ａ", "龘" });
    EXPECT_EQ(Tool_ArrayUtils::on按名字排序(names)->join(), "1,ab,aB,abc,a张,b,B1,Ｂ,ａ,阿,金,金币,一,张,亍,龘");
    EXPECT_EQ(Tool_DictionUtils::getKey排序(dictionary({ { "金", 1 }, { "a", 2 }, { 3, 1 } }))->join(), "3,a,金");
}

TEST_F(Values, CanBeTintedAndCutByTheirPixels)
{
    const Ref<Tool_ObjUtils> tools = Tool_ObjUtils::getInstance();
    const Ref<Image> image = make<Image>(Texture::fromColor(1, 1));
    const Ref<Sprite> sprite = make<Sprite>();
    sprite->addChild(image);
    // Sets the filter and gives its matrix as text: four rows for red, green, blue and alpha, each
    // with four factors and an offset.
    const auto matrixOf = [&](const Text& type, const Value& value) {
        return Value(tools->add颜色滤镜(image, type, value)).as<ColorMatrixFilter>()->matrix->join(" ");
    };
    EXPECT_EQ(matrixOf(tools->Color滤镜Type_灰度, {}),
        "0.3086 0.6094 0.082 0 0 0.3086 0.6094 0.082 0 0 0.3086 0.6094 0.082 0 0 0 0 0 1 0");
    EXPECT_EQ(matrixOf(tools->Color滤镜Type_亮度, 9), "1 0 0 0 9 0 1 0 0 9 0 0 1 0 9 0 0 0 1 0");
    EXPECT_EQ(matrixOf(tools->Color滤镜Type_反色, {}), "-1 0 0 0 255 0 -1 0 0 255 0 0 -1 0 255 0 0 0 1 0");
    // The colour's channels, divided by 255, replace the diagonal of the grey matrix: FF gives 1,
    // 00 gives 0 and 33 gives 51 / 255 = 0.2.
    EXPECT_EQ(matrixOf(tools->Color滤镜Type_颜色, 0xFF0033),
        "1 0.6094 0.082 0 0 0.3086 0 0.082 0 0 0.3086 0.6094 0.2 0 0 0 0 0 1 0");
    // An unknown type yields nothing and must leave the filter already set in place.
    const Ref<Filter> last = image->filter();
    EXPECT_FALSE(tools->add颜色滤镜(image, "模糊"));
    EXPECT_EQ(image->filter(), last);

    // A clip's instances count whether a frame shows them or not.
    const Ref<Image> hidden = make<Image>(image->texture());
    sprite->addChild(make<SwfMovieClip>(list(), list(), record({ { "img", list({ hidden }) } }), nullptr, nullptr));
    Tool_ObjUtils::changeMeshStyle(sprite, &classOf<TextureMaskStyle>());
    // The threshold belongs to the mask style, so going back to the plain style brings the sum to
    // 0 again.
    EXPECT_EQ(image->maskThreshold + hidden->maskThreshold, 1);
    Tool_ObjUtils::changeMeshStyle(sprite, &classOf<MeshStyle>());
    EXPECT_EQ(image->maskThreshold + hidden->maskThreshold, 0);
    hidden->touchable(false);
    Tool_Function::onTouchable(sprite);
    EXPECT_TRUE(hidden->touchable());

    // All that is static can also be called on the instance.
    EXPECT_EQ(Value(tools).call("getLengthOfObject", { list({ 1, 2 }) }), Value(2));
}
