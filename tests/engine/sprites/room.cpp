#include "engine/sprites/ai/QAI.h"
#include "engine/sprites/persons.h"
#include "object/random.h"

namespace {

struct Room : Persons {
    Ref<BasicPerson> one(double x, const char* group)
    {
        return fighter(R"({"待机":{"areas":[)" BODY R"(]},"走":{}})", x, group);
    }
    static constexpr double width = 80;
};

} // namespace

TEST_F(Room, IsMadeByBoth)
{
    const Ref<BasicPerson> left = one(1000, "us"), right = one(1000 + width - 20, "foes");
    const auto places = [&] { return std::pair(std::round(left->x()), std::round(right->x() - width)); };
    left->checkBorder(-1, true);
    EXPECT_EQ(places(), std::pair(990., 990.));
    const Ref<BasicPerson> friendly = one(990, "us");
    friendly->checkBorder(-1, true);
    EXPECT_EQ(places(), std::pair(990., 990.)) << "friends do not push each other";

    right->dispose();
    friendly->group = "foes";
    for (const double place : { 500, 1500 }) { // Of two on one spot, the one who looks goes to the border that is near.
        left->x(place);
        friendly->x(place);
        friendly->checkBorder(-1, true);
        EXPECT_NEAR(friendly->x() - left->x(), place < 1000 ? -width : width, 0.1);
    }

    friendly->isCheckBorder = false;
    friendly->x(left->x());
    left->checkBorder(-1, true);
    EXPECT_EQ(friendly->x(), left->x());
}

TEST_F(Room, IsMadeByTheOtherWhereOneCanNotMove)
{
    const double border = width / 2;
    const Ref<BasicPerson> stuck = one(border, "foes"), pusher = one(border + width - 20, "us");
    pusher->checkBorder(-1, true);
    EXPECT_EQ(stuck->x(), border);
    EXPECT_NEAR(pusher->x(), border + width, 0.1);
}

TEST_F(Room, IsFoundByManyWithoutEnd)
{
    world->leftBorder = 800;
    world->rightBorder = 1200; // Four are 320 wide.
    std::vector<Ref<BasicPerson>> all;
    for (const char* group : { "a", "b", "c", "d" })
        all.push_back(one(900 + all.size(), group));
    device.step(30);
    std::ranges::sort(all, {}, [](const Ref<BasicPerson>& person) { return person->x(); });
    for (std::size_t index = 1; index < all.size(); ++index)
        EXPECT_GT(all[index]->x() - all[index - 1]->x(), width - 1);
}

TEST_F(Room, OfTheHiddenIsFree)
{
    const Ref<BasicPerson> hidden = one(1000, "foes"), other = one(1000, "us");
    hidden->line(2);
    hidden->follow();
    device.step(5);
    const double y = hidden->y();
    hidden->visible(false);
    EXPECT_FALSE(hidden->parent());
    EXPECT_LT(world->persons->indexOf(hidden), 0);
    EXPECT_FALSE(hidden->isCameraFollow);
    hidden->visible(true);
    device.step(5);
    EXPECT_EQ(hidden->parent(), world->mosterSp2);
    EXPECT_EQ(hidden->y(), y);
    EXPECT_EQ(hidden->x(), 1000);
    hidden->visible(true);
    EXPECT_EQ(world->persons->length(), 2);
    hidden->visible(false);
    world->dispose();
    EXPECT_TRUE(hidden->isDispose) << "he was still one of its people";
}

TEST_F(Room, IsEnteredFromOneSide)
{
    const Ref<BasicPerson> late = one(40, "us"), placed = one(700, "us"); // The stage moves people from 0 to there.
    Random::feed({ 0.8, 0.5 });
    late->fightInit();
    placed->fightInit();
    EXPECT_EQ(late->x(), world->cl->right());
    EXPECT_EQ(placed->x(), 700);
    device.step();
    EXPECT_EQ(late->currPlayLabel(), "走");
    EXPECT_EQ(late->gameDirection(), -1);

    const Ref<BasicPerson> other = one(40, "us");
    Random::feed({ 0.2, 0.5 });
    other->fightInit();
    EXPECT_EQ(other->x(), world->cl->right()) << "to the left the world ends";
}
