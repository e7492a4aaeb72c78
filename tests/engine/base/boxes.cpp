#include "assets/loaded_assets.h"
#include "engine/base/QHitCheck.h"
#include "object/random.h"

namespace {

struct Boxes : LoadedAssets {
    static std::string groups(const Ref<List>& found)
    {
        std::multiset<std::string> all;
        for (const Value& node : found->items)
            all.insert(node["o"]["name"].text().string());
        std::string text;
        for (const std::string& name : all)
            text += name + " ";
        return text;
    }
    Value enter(const char* name, double x, double y, const char* group = nullptr)
    {
        const Value object = record({ { "name", name } });
        boxes->addCheck(x, y, 10, 10, object, group);
        return object;
    }

    Ref<QHitCheck> boxes = make<QHitCheck>(0, 0, 101, 101);
};

} // namespace

TEST_F(Boxes, AreFoundAsIfEachWereComparedWithAll)
{
    struct Box {
        double x, y, w, h;
        Ref<Map> object = record();
    };
    const auto random = [] { // Whole numbers, so that many touch; some lie outside or over everything.
        return Box{ -30.0 + Random::below(160), -30.0 + Random::below(160), 1.0 + Random::below(40),
            1.0 + Random::below(40) };
    };
    const auto hits = [](const Box& one, const Box& two) {
        return QHitCheck::checkIsHit2(one.x, one.y, one.w, one.h, two.x, two.y, two.w, two.h);
    };
    std::vector<Box> all(60);
    for (int round = 0; round < 50; ++round) {
        if (round % 2)
            boxes->clear();
        for (Box& box : all) {
            box = { random().x, random().y, random().w, random().h, box.object };
            boxes->addCheck(box.x, box.y, box.w, box.h, box.object, nullptr, round % 2);
        }
        const Box asked = random();
        std::set<const Object*> near, crowded, foundNear, foundCrowded;
        for (const Box& box : all) {
            if (hits(box, asked))
                near.insert(box.object.get());
            for (const Box& other : all)
                if (&box != &other && hits(box, other))
                    crowded.insert(box.object.get());
        }
        for (const Value& node : boxes->checkHit(asked.x, asked.y, asked.w, asked.h)->items)
            EXPECT_TRUE(foundNear.insert(node["o"].object()).second) << "found twice";
        for (const Value& node : boxes->checkAllkHit()->items)
            EXPECT_TRUE(foundCrowded.insert(node["o"].object()).second);
        ASSERT_EQ(foundNear, near);
        ASSERT_EQ(foundCrowded, crowded);
    }
}

TEST_F(Boxes, ArePassedOverByTheirGroupAndForgottenWhenTheyGo)
{
    const Value wolf = enter("wolf", 0, 0, "beasts");
    enter("rat", 5, 5, "beasts");
    enter("stone", 8, 0);
    EXPECT_EQ(groups(boxes->checkHit(0, 0, 50, 50)), "rat stone wolf ");
    EXPECT_EQ(groups(boxes->checkHit(0, 0, 50, 50, "beasts")), "stone ");
    EXPECT_EQ(groups(boxes->checkHit(0, 0, 50, 50, "beasts", 1)), "rat wolf ");
    EXPECT_FALSE(boxes->addCheck(500, 500, 0, 5, wolf));
    EXPECT_EQ(groups(boxes->checkAllkHit()), "rat stone wolf ");
    boxes->addCheck(500, 500, 5, 5, wolf, nullptr, true);
    EXPECT_EQ(groups(boxes->checkAllkHit()), "rat stone ") << "who forgets to clear does not hit himself";
    boxes->addCheck(60, 60, 10, -20, wolf, "mirrored");
    EXPECT_EQ(groups(boxes->checkHit(0, 0, 100, 100, "mirrored", 1)), "wolf ");
    boxes->addCheck(500, 500, 5, 5, wolf);
    boxes->removeCheck(wolf);
    boxes->removeCheck(wolf);
    EXPECT_EQ(groups(boxes->checkHit(499, 499, 9, 9)), "");
    boxes->resize(0, 0, 50, 50);
    EXPECT_EQ(groups(boxes->checkHit(0, 0, 50, 50)), "");
    enter("rat", 5, 5);
    EXPECT_EQ(groups(boxes->checkHit(0, 0, 50, 50)), "rat ");
}
