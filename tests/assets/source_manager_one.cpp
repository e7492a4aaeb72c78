/*
 * Checks the sets of sources that screens keep on top of the one shared manager. A set loads
 * through addSource, in one queue with the other sets, and may show a loading view meanwhile. When
 * a set is destroyed, its references are not dropped at once but wait for the next addSource or
 * for onClearWaite, so that a following screen can take over what both need. The tests compare
 * which libraries are present and which callbacks were heard after a number of frames.
 */
#include "assets/MySourceManagerOne.h"

#include "assets/own_package.h"
#include "object/json.h"

namespace {

struct SourceSets : OwnPackage {
    SourceSets()
    {
        for (const char* name : { "SWF_Default", "SWF_Town", "SWF_Shop" })
            putLibrary(name);
    }
    static Value entry(const char* name) { return list({ name, "swf" }); }
    Function hearing(const std::string& name)
    {
        return [this, name] { heard += name; };
    }
    std::string loaded() const
    {
        std::string names;
        for (const char* name : { "SWF_Default", "SWF_Town", "SWF_Shop" })
            if (manager->getSwf(name))
                names += name + 4 + std::string(" ");
        return names;
    }

    std::string heard;
};

} // namespace

TEST_F(SourceSets, HandOverWhatTheNextScreenNeeds)
{
    const Ref<MySourceManagerOne> town = make<MySourceManagerOne>(), shop = make<MySourceManagerOne>();
    town->addSource(list({ entry("SWF_Default"), entry("SWF_Town") }), hearing("town "));
    device.step(30);
    const Ref<Swf> shared = manager->getSwf("SWF_Default");
    // Both libraries outlive the set here. The next addSource frees Town before any frame has
    // passed but keeps Default, which it asks for itself.
    town->destroyF();
    EXPECT_EQ(loaded(), "Default Town ");
    shop->addSource(list({ entry("SWF_Default"), entry("SWF_Shop") }), hearing("shop "));
    EXPECT_EQ(loaded(), "Default ");
    device.step(30);
    EXPECT_EQ(loaded(), "Default Shop ");
    // The same object, so it was handed over and not loaded a second time.
    EXPECT_TRUE(shared == manager->getSwf("SWF_Default"));
    EXPECT_EQ(heard, "town shop ");
    EXPECT_TRUE(shop->getObjFromSwf("SWF_Shop", "spr_a"));
    shop->destroyF();
    // No further set asks for anything, so the waiting references have to be dropped by hand.
    MySourceManagerOne::onClearWaite();
    EXPECT_EQ(loaded(), "");
}

TEST_F(SourceSets, AskOnceForEachEntry)
{
    const Ref<MySourceManagerOne> set = make<MySourceManagerOne>();
    std::string views;
    // Notes the first two arguments the view is made with: the number of new entries, then the
    // third argument of addSource.
    MySourceManagerOne::Fun获得LoadView = [&](Arguments given) {
        views += writeJson(list({ given[0], given[1] }));
        return Value(make<Sprite>());
    };
    const Ref<List> first = list({ entry("SWF_Town"), entry("SWF_Town"), entry("SWF_Town") });
    set->addSource(first, hearing("1 "), 2);
    // Duplicates are taken out of the caller's own list, which shrinks from three entries to one.
    EXPECT_EQ(first->length(), 1);
    set->addSource(list({ entry("SWF_Town"), entry("SWF_Shop") }), hearing("2 "), true);
    set->addSource(list({ entry("SWF_Town") }), hearing("3 "), false);
    // A view is made only when its request gets its turn, so two are still to come. They count 1
    // and 0 new entries, because Town is already in the set.
    EXPECT_EQ(views, "[1,2]");
    EXPECT_TRUE(set->LView);
    device.step(60);
    EXPECT_EQ(heard, "1 2 3 ");
    EXPECT_EQ(views, "[1,2][1,true][0,false]");
    EXPECT_FALSE(set->LView);
    EXPECT_EQ(set->Arr_source->length(), 2);
    set->addSource(list(), nullptr, 1, true, { 7 });
    // Extra arguments change the call: the count, the third argument and the extras arrive as one
    // list, [0,1,7], and no second argument follows.
    EXPECT_EQ(views, "[1,2][1,true][0,false][[0,1,7],null]");
}

TEST_F(SourceSets, ThatEndWhileTheyLoadLeaveNothingBehind)
{
    const Ref<MySourceManagerOne> town = make<MySourceManagerOne>(), shop = make<MySourceManagerOne>();
    town->addSource(list({ entry("SWF_Town") }), hearing("town "));
    town->addSource(list({ entry("SWF_Default") }), hearing("more "));
    // One request is loading and the other still queued. Neither may call back, and neither
    // library may stay.
    town->destroyF();
    shop->addSource(list({ entry("SWF_Shop") }), hearing("shop "));
    device.step(60);
    EXPECT_EQ(heard, "shop ");
    EXPECT_EQ(loaded(), "Shop ");

    // The same when its turn comes after that of another.
    const Ref<MySourceManagerOne> window = make<MySourceManagerOne>(), late = make<MySourceManagerOne>();
    window->addSource(list({ entry("SWF_Default") }), nullptr);
    late->addSource(list({ entry("SWF_Town") }), hearing("late "));
    late->destroyF();
    device.step(60);
    // Loads no library. It is here because addSource is the occasion on which references left by a
    // destroyed set are dropped.
    window->addSource(list({ list({ "none", "json" }) }), nullptr);
    device.step(60);
    EXPECT_EQ(loaded(), "Default Shop ");
    EXPECT_EQ(heard, "shop ");
}

// With false as the fourth argument the view stays after loading, and the queue stands still until
// onRemoveLoadView is called: after 30 frames only Town is there. The callback of such a request
// is not called.
TEST_F(SourceSets, KeepTheLoadingViewWhenAsked)
{
    const Ref<MySourceManagerOne> set = make<MySourceManagerOne>();
    MySourceManagerOne::Fun获得LoadView = [] { return Value(make<Sprite>()); };
    set->addSource(list({ entry("SWF_Town") }), hearing("never "), 1, false);
    set->addSource(list({ entry("SWF_Shop") }), hearing("next "));
    device.step(30);
    EXPECT_TRUE(set->LView);
    EXPECT_EQ(loaded(), "Town ");
    set->onRemoveLoadView();
    device.step(30);
    EXPECT_EQ(heard, "next ");
    EXPECT_EQ(loaded(), "Town Shop ");

    // A view taken away too early does not end the request behind it.
    set->addSource(list({ entry("SWF_Default") }), nullptr, 1, false);
    // The callback notes what is loaded when its turn comes. Default is among it, so the early
    // removal of the view did not cut that load short.
    set->addSource(list({ list({ "none", "json" }) }), [&] { heard += loaded(); });
    set->onRemoveLoadView();
    device.step(30);
    EXPECT_EQ(heard, "next Default Town Shop ");
}

TEST_F(SourceSets, CanGiveTheirReferencesAway)
{
    const Ref<MySourceManagerOne> set = make<MySourceManagerOne>();
    set->addSource(list({ entry("SWF_Town"), entry("SWF_Shop") }), nullptr);
    device.step(30);
    // Takes Town off the set's list without unloading it. From here its reference belongs to the
    // caller, who must remove it through the manager, as happens below.
    set->deleteSourceFromArray(list({ "SWF_Town" }));
    set->destroyF();
    MySourceManagerOne::onClearWaite();
    EXPECT_EQ(loaded(), "Town ");
    manager->removeTexture("SWF_Town");
    EXPECT_EQ(loaded(), "");

    manager->destroyF();
    // A set needs a living manager and does not create a new one.
    EXPECT_THROW(make<MySourceManagerOne>(), Error);
}
