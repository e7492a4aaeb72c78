#include "engine/world/QWorld.h"
#include "engine/world/WorldSprite.h"
#include "object/json.h"
#include "shell/running_display.h"

namespace {

// Stands where the world puts him, and notes what else it asks of him.
class Bystander final : public WorldSprite {
public:
    using WorldSprite::line, WorldSprite::world;
    double jumpY() const override { return 0; }
    Ref<QWorld> world() const override { return m_world; }
    void world(const Ref<QWorld>& world) override { m_world = world.get(); }
    int gameDirection() const override { return 1; }
    int line() const override { return m_line; }
    void line(int line) override { m_line = line; }
    double superY() const override { return y(); }
    void moveToX(double x, double, const Value&) override { this->x(x); }
    void checkBorderWorld() override { ++checked; }
    double checkWorldBorder(const Value&, double) override { return 0; }
    void onAreaIn(const Value&, bool) override { }
    double getAreaHeight() const override { return 100; }
    double getTop() const override { return y() - 100; }
    void follow(double) override { }
    void stopFollow() override { }
    bool isThrown() const override { return false; }
    void holdThrow() override { }
    void resumeThrow() override { }
    void flushShadowImg() override { }
    void flushShadowPosition() override { }
    void addEventListener2(const Text&, const Function&) override { }
    void removeEventListener2(const Text&, const Function&) override { }

    int checked = 0;

private:
    QWorld* m_world = nullptr;
    int m_line = 0;
};

struct Scene : RunningDisplay {
    Ref<QWorld> world = make<QWorld>(
        parseJson(R"({"mcObjs":{"root":{"screenW":2600,"screenH":768,"floor":600,"floorHeight":120}}})"));
};

} // namespace

REFLECT(Bystander, WorldSprite);

TEST_F(Scene, IsAsHighAsItsStage)
{
    EXPECT_TRUE(std::isnan(world->rightBorder)) << "nobody knows yet how large it is";
    Config::NowGpu->stage->addChild(world);
    EXPECT_DOUBLE_EQ(world->line1, 600);
    EXPECT_DOUBLE_EQ(world->line2, 500);
    EXPECT_NEAR(world->powerScale(), 0.4167, 0.0001);
    EXPECT_NEAR(world->rightBorder, 2166.67, 0.01);
}

TEST_F(Scene, ShowsWhoIsNearBeforeWhoIsFar)
{
    Config::NowGpu->stage->addChild(world);
    const Value clip = parseJson(R"({"mcObjs":{"root":{"totalFrame":1,"frameTime":33}}})");
    const auto near = make<Bystander>(clip), deeper = make<Bystander>(clip), far = make<Bystander>(clip);
    world->addPerson(near);
    world->addPerson(deeper);
    world->addPerson(far, 2);
    deeper->y(590);
    EXPECT_FALSE(near->parent());
    device.step(4);
    EXPECT_EQ(world->mosterSp->children(), (std::vector<Ref<DisplayObject>>{ deeper, near }));
    EXPECT_EQ(far->parent(), world->mosterSp2);
    EXPECT_EQ(near->checked, 1) << "three who came at once are sorted once";

    int left = 0;
    world->addEventListener(QWorld::EVENT_REMOVE_PERSON, [&] { ++left; });
    world->removeGameSprite(near);
    world->removeGameSprite(near);
    EXPECT_EQ(left, 1);
    EXPECT_EQ(QWorld::instance, Value(world));
    world->dispose();
    EXPECT_TRUE(QWorld::instance.isAbsent());
}
