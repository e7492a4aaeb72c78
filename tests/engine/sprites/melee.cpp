/*
 * Lets drawn fighters hit each other in a real world, first in a scripted duel and then in random
 * brawls led by their AI. The fixture loads the clips and the shared libraries, makes a world and
 * gives out fighters with their fight data. The duel checks damage, guarding, death and what is
 * left behind. The brawls step the world until at most one group stands, checking the borders on
 * the way.
 */
#include "assets/loaded_assets.h"
#include "engine/assets/QAssetManager.h"
#include "engine/server/RoleInfo.h"
#include "engine/sprites/ai/QAI.h"
#include "engine/world/effects/ShowPropLogic.h"
#include "object/json.h"
#include "object/random.h"

#include <set>

namespace {

// Fights between those who are drawn.
struct Melee : LoadedAssets {
    Melee()
    {
        const Ref<QAssetManager> loader = QAssetManager::getInstance();
        for (const char* name : { "Fighter1", "Fighter2", "Fighter3" })
            loader->addLoad(Text(name) + ".qmc", name, nullptr, nullptr, nullptr, "/assets");
        loader->addLoad("sounds.qmc", "other");
        loader->addLoad("effect.qmc", "other");
        loader->loadStart();
        // Loading goes on while the device steps. The library asked for last is awaited here,
        // before the world is made.
        while (loader->getLibObj("effect").isAbsent())
            device.step();
        world = make<QWorld>(
            parseJson(R"({"mcObjs":{"root":{"screenW":2600,"screenH":640,"floor":440,"floorHeight":120}}})"));
        Config::NowGpu->stage->addChild(world);
    }
    ~Melee() override { world->dispose(); }

    Ref<BasicPerson> fighter(const char* library, double x, const std::string& data, int line = 1)
    {
        const Ref<BasicPerson> made = make<BasicPerson>(library);
        made->isCheckWorldBorder = true;
        world->addPerson(made, line);
        // The place is set after the fighter has joined the world on his line, and his data come
        // last.
        made->x(x);
        made->fightData(parseJson(data));
        return made;
    }

    Ref<QWorld> world;
};

} // namespace

TEST_F(Melee, CostsLife)
{
    const Ref<BasicPerson> hero = fighter("Fighter1", 500, R"({"group":"us","hp":100,"atk":24})");
    const Ref<BasicPerson> foe = fighter("Fighter2", 590, R"({"group":"foes","hp":40,"def":4})");
    RoleInfo::getInstance()->user = hero;
    foe->turnLeft();
    // 25 steps give the blow time to land, and the hit points left are the result.
    const auto strike = [&](const char* label) {
        hero->gotoAndPlayLabel(label);
        device.step(25);
        return foe->hp;
    };
    foe->key_c(true);
    EXPECT_EQ(strike("轻拳"), 40) << "he guards";
    foe->key_c(false);
    // He is put back within reach before each blow, since the one before may have moved him.
    foe->x(590);
    // An atk of 24 against a def of 4 takes 15, less than the plain difference of 20.
    EXPECT_EQ(strike("轻拳"), 40 - 15);
    // The guarded blow came only 25 steps earlier and is not in the count.
    EXPECT_EQ(hero->attackHitNum, 1);
    foe->x(590);
    foe->fightData(parseJson(R"({"def":400})"));
    // Even a def far above the atk leaves a loss of 1.
    EXPECT_EQ(strike("轻拳"), 40 - 15 - 1) << "each blow takes something";

    const auto lies = [&] {
        const Ref<Container> layer = hero->parent();
        for (int index = 0; index < layer->numChildren(); ++index)
            if (dynamic_cast<QProp*>(layer->getChildAt(index).get()))
                return true;
        return false;
    };
    foe->x(590);
    foe->fightData(parseJson(R"({"hp":5})"));
    // This comes after fightData, which can fill propArr itself.
    foe->propArr = parseJson(R"([{"pid":"bone","num":1}])");
    EXPECT_FALSE(lies());
    strike("重拳");
    EXPECT_TRUE(foe->isDie);
    EXPECT_TRUE(lies()) << "what he had";
    device.step(250);
    EXPECT_TRUE(foe->isDispose);
}

// A few seeds each, so that they run side by side.
struct LongMelee : Melee, testing::WithParamInterface<int> { };
// Each value runs five seeds, 1 to 5, 6 to 10 and so on, which covers 1 to 20 without overlap. A
// change of the step here needs the same change in the loop below.
INSTANTIATE_TEST_SUITE_P(, LongMelee, testing::Values(1, 6, 11, 16));

TEST_P(LongMelee, EndsWithOneGroup)
{
    const char* const names[] = { "Fighter1", "Fighter2", "Fighter3" };
    for (int seed = GetParam(); seed < GetParam() + 5; ++seed) {
        // The seed fixes the course of a brawl, so a failure that prints it can be played again.
        Random::seed(static_cast<std::uint64_t>(seed));
        std::vector<Ref<BasicPerson>> all;
        for (int index = 0; index < 8; ++index) {
            const std::string group = std::to_string(index % 4);
            all.push_back(fighter(names[index % 3], 400 + 90 * index,
                R"({"hp":20,"cd":300,"action":"轻拳|重拳|前重","actionCD":"0|900|2000","group":")" + group + "\"}",
                1 + index % 2));
            all.back()->getAi()->start();
        }
        const auto standing = [&] {
            std::set<std::string> groups;
            for (const Ref<BasicPerson>& one : all)
                if (!one->isDie)
                    groups.insert(one->group.string());
            // The result can be 0 when the last two groups fall together, and the loop ends then
            // too.
            return groups.size();
        };
        // The loop also waits for those in the air, so that a brawl does not count as over while
        // somebody still hangs there.
        const auto areOnFloor
            = [&] { return std::ranges::all_of(all, [](const Ref<BasicPerson>& one) { return one->jumpY() == 0; }); };
        constexpr int most = 2000;
        int frames = 0;
        for (; (standing() > 1 || !areOnFloor()) && frames < most; ++frames) {
            device.step();
            for (const Ref<BasicPerson>& one : all) {
                // The dead are checked as well, since a blow can still carry them along.
                ASSERT_GE(one->x(), world->leftBorder) << seed;
                ASSERT_LE(one->x(), world->rightBorder) << seed;
            }
        }
        // Reaching the limit means that the brawl got stuck, and the test fails instead of running
        // on for ever.
        EXPECT_LT(frames, most) << seed;
        // The world is shared by the five seeds, so nobody may be left over for the next brawl.
        for (const Ref<BasicPerson>& one : all)
            one->dispose();
    }
}
