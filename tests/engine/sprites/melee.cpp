#include "assets/loaded_assets.h"
#include "engine/assets/QAssetManager.h"
#include "engine/server/RoleInfo.h"
#include "engine/sprites/BasicPerson.h"
#include "engine/world/effects/ShowPropLogic.h"
#include "object/json.h"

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
        while (loader->getLibObj("effect").isAbsent())
            device.step();
        world = make<QWorld>(
            parseJson(R"({"mcObjs":{"root":{"screenW":2600,"screenH":640,"floor":440,"floorHeight":120}}})"));
        Config::NowGpu->stage->addChild(world);
    }
    ~Melee() override { world->dispose(); }

    Ref<BasicPerson> fighter(const char* library, double x, const char* data)
    {
        const Ref<BasicPerson> made = make<BasicPerson>(library);
        made->isCheckWorldBorder = true;
        world->addPerson(made);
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
    const auto strike = [&](const char* label) {
        hero->gotoAndPlayLabel(label);
        device.step(25);
        return foe->hp;
    };
    foe->key_c(true);
    EXPECT_EQ(strike("轻拳"), 40) << "he guards";
    foe->key_c(false);
    foe->x(590);
    EXPECT_EQ(strike("轻拳"), 40 - 15);
    EXPECT_EQ(hero->attackHitNum, 1);
    foe->x(590);
    foe->fightData(parseJson(R"({"def":400})"));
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
    foe->propArr = parseJson(R"([{"pid":"bone","num":1}])");
    EXPECT_FALSE(lies());
    strike("重拳");
    EXPECT_TRUE(foe->isDie);
    EXPECT_TRUE(lies()) << "what he had";
    device.step(250);
    EXPECT_TRUE(foe->isDispose);
}
