#include "display/container.h"
#include "display/quad.h"
#include "display/shape.h"
#include "display/stage.h"

#include <gtest/gtest.h>

#include <numbers>

namespace {

constexpr double pi = std::numbers::pi;

void expectNear(const Rectangle& box, const Rectangle& expected)
{
    EXPECT_NEAR(box.x, expected.x, 1e-9);
    EXPECT_NEAR(box.y, expected.y, 1e-9);
    EXPECT_NEAR(box.width, expected.width, 1e-9);
    EXPECT_NEAR(box.height, expected.height, 1e-9);
}

// Writes down what an object hears.
void listen(const Ref<DisplayObject>& object, std::string& heard)
{
    for (const char* type : { Event::ADDED_TO_STAGE, Event::REMOVED_FROM_STAGE })
        object->addEventListener(type, [&heard, type](const Ref<Event>& event) {
            heard += std::string(type == Event::ADDED_TO_STAGE ? "+" : "-")
                + static_cast<DisplayObject&>(*event->target).name.string();
        });
}

} // namespace

TEST(DisplayObject, ReadsBackWhatWasWritten)
{
    const Ref<Quad> quad = make<Quad>(10, 20);
    const Value object = quad;
    for (const auto& [name, value] : { std::pair{ "x", 0.1 }, { "y", -7.3 }, { "scaleX", -0.7 }, { "scaleY", 1.0 / 3 },
             { "rotation", 1.2345678901 }, { "skewX", -0.4 }, { "alpha", 0.35 }, { "pivotX", 3.3 } }) {
        object.set(name, value);
        EXPECT_EQ(object[name], value) << name;
    }
    quad->rotation(3 * pi / 2);
    EXPECT_NEAR(quad->rotation(), -pi / 2, 1e-12);
    quad->alpha(1.3);
    EXPECT_EQ(quad->alpha(), 1);
    EXPECT_THROW(quad->blendMode("no such mode"), Error);
    for (const char* name : { "x", "scaleX", "rotation", "skewX", "alpha", "width" }) {
        const double before = object[name].number();
        object.set(name, NAN);
        EXPECT_EQ(object[name], before) << name << " takes only numbers";
    }
}

TEST(DisplayObject, TakesItsPivotToItsPlace)
{
    const Ref<Sprite> parent = make<Sprite>();
    const Ref<Quad> quad = make<Quad>(10, 20);
    parent->addChild(quad);
    quad->x(100);
    quad->y(50);
    quad->pivotX(10);
    quad->pivotY(20);
    quad->scale(2);
    expectNear(quad->getBounds(nullptr), { 80, 10, 20, 40 });
    quad->rotation(pi / 2);
    expectNear(quad->getBounds(nullptr), { 100, 30, 40, 20 });

    const Matrix matrix = quad->transformationMatrix();
    const Ref<Quad> other = make<Quad>(10, 20);
    parent->addChild(other);
    other->transformationMatrix(matrix);
    expectNear(other->getBounds(nullptr), { 100, 30, 40, 20 });
    other->transformationMatrix({ -2, 0, 0, 3, 5, 6 });
    EXPECT_EQ(other->scaleX(), -2);
    EXPECT_EQ(other->rotation(), 0);
}

TEST(DisplayObject, ScalesToAWrittenSize)
{
    const Ref<Quad> quad = make<Quad>(10, 20);
    quad->scaleX(-1);
    quad->width(0);
    EXPECT_EQ(quad->width(), 0);
    quad->width(30);
    EXPECT_EQ(quad->scaleX(), -3) << "mirrored as before";
    quad->scaleX(NAN);
    quad->width(0);
    quad->width(30);
    EXPECT_EQ(quad->scaleX(), -3);
    quad->height(-10);
    EXPECT_EQ(quad->scaleY(), -0.5);
    quad->height(10);
    EXPECT_EQ(quad->scaleY(), 0.5);
    quad->rotation(0.5);
    quad->width(60);
    EXPECT_NEAR(quad->width(), 60, 1e-9) << "also when turned";

    const Ref<Sprite> empty = make<Sprite>();
    empty->width(50);
    EXPECT_EQ(empty->scaleX(), 1) << "nothing can't be scaled to a size";
}

TEST(Container, TellsWhoComesAndGoes)
{
    std::string heard;
    const Ref<Stage> stage = make<Stage>();
    const Ref<Sprite> first = make<Sprite>(), second = make<Sprite>(), child = make<Sprite>();
    const Ref<Quad> leaf = make<Quad>();
    child->name = "c";
    leaf->name = "l";
    child->addChild(leaf);
    listen(child, heard);
    listen(leaf, heard);
    first->addChild(child);
    EXPECT_EQ(heard, "") << "not on the display yet";
    stage->addChild(first);
    stage->addChild(second);
    EXPECT_EQ(std::exchange(heard, ""), "+c+l");

    first->addChildAt(make<Quad>(), 0);
    first->addChildAt(child, 0);
    EXPECT_EQ(first->getChildIndex(child), 0);
    second->addChild(child);
    EXPECT_EQ(heard, "") << "neither in its parent nor between displayed ones does a move count";
    EXPECT_EQ(child->parent(), second);
    EXPECT_EQ(first->numChildren(), 1);

    child->removeFromParent();
    child->removeFromParent();
    EXPECT_EQ(heard, "-c-l");
    EXPECT_THROW(leaf->stage()->dispose(), Error) << "it is on none";
    EXPECT_THROW(child->addChild(child), Error);
    first->addChild(child);
    EXPECT_THROW(child->addChild(first), Error);
}

TEST(Container, SurvivesListenersThatChangeIt)
{
    const Ref<Stage> stage = make<Stage>();
    const Ref<Sprite> holder = make<Sprite>();
    Ref<Quad> quad = make<Quad>();
    quad->addEventListener(Event::ADDED_TO_STAGE, [&] { holder->dispose(); });
    holder->addChild(quad);
    stage->addChild(holder);
    EXPECT_EQ(stage->numChildren(), 0);
    EXPECT_EQ(holder->numChildren(), 0);
    EXPECT_FALSE(quad->hasEventListener(Event::ADDED_TO_STAGE));
    holder->dispose();
}

TEST(Container, TellsEachOnceWhoeverEndsItMeanwhile)
{
    std::string heard;
    for (const char* ended : { "outer", "inner", "leaf" }) {
        const Ref<Stage> stage = make<Stage>();
        const Ref<Sprite> outer = make<Sprite>(), inner = make<Sprite>(), leaf = make<Sprite>();
        stage->addChild(outer);
        outer->addChild(inner);
        inner->addChild(leaf);
        for (const auto& [node, name] : { std::pair{ outer, "outer" }, { inner, "inner" }, { leaf, "leaf" } }) {
            node->name = name;
            listen(node, heard);
        }
        // Widgets do so that end with the display that they are on.
        const Ref<DisplayObject> node = ended == outer->name ? outer : ended == inner->name ? inner : leaf;
        node->addEventListener(Event::REMOVED_FROM_STAGE, [&] { node->dispose(); });
        outer->removeFromParent();
        EXPECT_EQ(std::exchange(heard, ""), "-outer-inner-leaf") << ended;
        EXPECT_FALSE(node->parent());
        EXPECT_EQ(stage->numChildren(), 0);
    }

    const Ref<Stage> stage = make<Stage>();
    const Ref<Sprite> holder = make<Sprite>(), child = make<Sprite>();
    holder->name = "h";
    child->name = "c";
    holder->addChild(child);
    holder->addEventListener(Event::ADDED_TO_STAGE, [&] { holder->removeFromParent(); });
    listen(child, heard);
    stage->addChild(holder);
    EXPECT_EQ(heard, "-c") << "nobody tells it that it came, once it has left";
}

TEST(Container, SortsWithoutEvents)
{
    std::string heard;
    const Ref<Stage> stage = make<Stage>();
    std::vector<Ref<DisplayObject>> all;
    for (const char* name : { "b", "a", "c" }) {
        all.push_back(stage->addChild(make<Quad>()));
        all.back()->name = name;
        listen(all.back(), heard);
    }
    stage->sortChildren(
        [](const Ref<DisplayObject>& a, const Ref<DisplayObject>& b) { return compareTexts(a->name, b->name); });
    EXPECT_EQ(stage->getChildAt(0), all[1]);
    stage->setChildren(std::span(all).first(2));
    EXPECT_EQ(stage->numChildren(), 2);
    EXPECT_FALSE(all[2]->parent());
    EXPECT_EQ(heard, "");
}

TEST(HitTest, FindsTheTopmostThatTakesTouches)
{
    const Ref<Sprite> root = make<Sprite>();
    const Ref<Quad> below = make<Quad>(100, 100), above = make<Quad>(50, 50);
    root->addChild(below);
    root->addChild(above);
    above->x(25);
    EXPECT_EQ(root->hitTest({ 30, 10 }), above.get());
    EXPECT_EQ(root->hitTest({ 10, 10 }), below.get());
    EXPECT_EQ(root->hitTest({ 100, 10 }), nullptr) << "the right edge does not belong to it";
    above->alpha(0);
    EXPECT_EQ(root->hitTest({ 30, 10 }), above.get());
    above->touchable(false);
    EXPECT_EQ(root->hitTest({ 30, 10 }), below.get());
    above->touchable(true);
    above->width(0);
    EXPECT_EQ(root->hitTest({ 30, 10 }), below.get()) << "what is flat has no place to touch";
    const Ref<Quad> flat = make<Quad>(100, 100);
    flat->scale(0);
    below->mask(flat);
    EXPECT_EQ(root->hitTest({ 30, 10 }), nullptr);
    below->mask(make<Quad>(20, 20));
    EXPECT_EQ(root->hitTest({ 30, 10 }), nullptr) << "a mask bounds touches";
    below->maskInverted(true);
    EXPECT_EQ(root->hitTest({ 30, 10 }), below.get());
    root->touchGroup = true;
    EXPECT_EQ(root->hitTest({ 30, 10 }), root.get());
    root->visible(false);
    EXPECT_EQ(root->hitTest({ 30, 10 }), nullptr);
    EXPECT_EQ(root->getBounds(nullptr).width, 100) << "what is invisible still has its size";
}

TEST(Shape, FillsByTheEvenOddRule)
{
    const Ref<Shape> shape = make<Shape>();
    shape->beginFill(0xFF0000);
    shape->drawRect(0, 0, 100, 100);
    shape->drawRect(25, 25, 50, 50);
    shape->endFill();
    EXPECT_EQ(shape->hitTest({ 50, 50 }), nullptr) << "a hole";
    EXPECT_EQ(shape->hitTest({ 10, 50 }), shape.get());
    EXPECT_EQ(shape->hitTest({ 110, 50 }), nullptr);
    expectNear(shape->getBounds(nullptr), { 0, 0, 100, 100 });

    shape->clear();
    shape->beginFill(0);
    for (const Point& point : { Point{ 0, 0 }, { 100, 100 }, { 100, 0 }, { 0, 100 } }) // The shape crosses itself.
        shape->lineTo(point.x, point.y);
    shape->endFill();
    EXPECT_EQ(shape->hitTest({ 50, 10 }), nullptr);
    EXPECT_EQ(shape->hitTest({ 10, 50 }), shape.get());

    shape->clear();
    shape->lineStyle(4);
    shape->drawCircle(0, 0, 10);
    EXPECT_EQ(shape->hitTest({ 0, 0 }), nullptr);
    EXPECT_EQ(shape->hitTest({ 0, 10.5 }), shape.get());
}
