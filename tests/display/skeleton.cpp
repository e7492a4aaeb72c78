/*
 * Reads a small skeleton from JSON text and an atlas description, poses it at chosen times and
 * checks where its parts land, without a device or image files. The helpers build the data over an
 * empty texture, swap one piece of the text for another, and print what a figure draws. Most
 * expectations are boxes worked out by hand from the bones, with y turned round because the
 * skeleton counts upwards and the display downwards. The last test damages the same texts piece by
 * piece and expects each to be refused.
 */
#include "display/skeleton/animated_skeleton.h"
#include "object/json.h"

#include <gtest/gtest.h>

namespace {

// A forearm of 10 x 4 hangs 20 above the ground on an upper arm, which reaches 10 to the right.
const std::string arm = R"({
    "bones": [{ "name": "root" }, { "name": "upper", "parent": "root", "y": 20 },
              { "name": "lower", "parent": "upper", "x": 10 }],
    "slots": [{ "name": "sleeve", "bone": "upper" }, { "name": "hand", "bone": "lower", "attachment": "fist" }],
    "skins": { "default": {
        "hand": { "fist": { "x": 5, "width": 10, "height": 4 }, "flat": { "path": "fist", "x": 5, "width": 10, "height": 2 } },
        "sleeve": { "cloth": { "type": "mesh", "uvs": [0, 0, 1, 0, 0, 1], "triangles": [0, 1, 2],
                               "vertices": [1, 1, 0, 0, 1,  2, 1, 0, 5, 0.5, 2, 0, 5, 0.5,  1, 2, 0, 0, 1] } } } },
    "events": { "hit": { "int": 3 } },
    "animations": {
        "bend": { "bones": { "upper": { "rotate": [{ "time": 0, "angle": 0 }, { "time": 1, "angle": 90 }] },
                             "lower": { "translate": [{ "time": 0, "curve": "stepped" }, { "time": 1, "x": 5 }],
                                        "scale": [{ "time": 2, "x": 2 }] } },
                  "slots": { "hand": { "color": [{ "time": 0, "color": "ffffffff" }, { "time": 1, "color": "ff000000" }],
                                       "attachment": [{ "time": 0.75, "name": "flat" }, { "time": 1.5, "name": null }] } },
                  "events": [{ "time": 0.5, "name": "hit", "string": "now" }] },
        "dress": { "slots": { "sleeve": { "attachment": [{ "time": 0, "name": "cloth" }] } },
                   "drawOrder": [{ "time": 0, "offsets": [{ "slot": "sleeve", "offset": 1 }] }] } } })";
// The cloth is stored turned and trimmed: 8 of its 10 columns are kept, starting 2 from the left.
// Its mesh has to come out right in spite of both.
const std::string atlas = "\npage.png\nsize: 32, 32\nfist\n  rotate: false\n  xy: 2, 4\n  size: 10, 4\ncloth\n"
                          "  rotate: true\n  xy: 16, 0\n  size: 8, 4\n  orig: 10, 4\n  offset: 2, 0\n";

Ref<SkeletonData> read(const std::string& json, const std::string& description = atlas)
{
    // The atlas looks up its page by file name in this record, so a description that names another
    // page can't be read.
    const Value pages = record({ { "page.png", Texture::of(TextureRoot::empty(32, 32)) } });
    return make<SkeletonData>(json, make<SkeletonAtlas>(description, pages));
}

std::string changed(std::string text, const std::string& from, const std::string& to)
{
    // Only the first match is replaced, so a pattern must be long enough to hit the intended
    // place. If it is missing, replace() throws std::out_of_range, which shows up as a failure in
    // the tests that expect an Error.
    return text.replace(text.find(from), from.size(), to);
}

std::string drawn(AnimatedSkeleton& figure)
{
    // The area reaches into negative y, because the figure stands above its origin.
    Painter painter({ -100, -100, 200, 200 });
    figure.render(painter);
    return painter.print();
}

} // namespace

TEST(Skeleton, PosesEachMomentOfAMotion)
{
    const Ref<AnimatedSkeleton> figure = make<AnimatedSkeleton>(read(arm));
    EXPECT_EQ(drawn(*figure), "mesh 10 -22 10 4 triangles 2 texture 1\n") << "the display's y goes down";
    figure->setAnimation("bend", false);
    // At 0.7 the arm has turned 63 degrees and the stepped key still holds the forearm at 10, so
    // the hand's middle is 15 from the shoulder: x = 15 cos 63 = 6.81, and 6.81 - 4.05 = 2.76 is
    // the left edge. At 1 the forearm has moved to 15 and the flat hand, 2 high, stands upright
    // from 35 to 45. At 1.5 the hand has no attachment, and the box is empty.
    const std::vector<std::pair<double, Rectangle>> boxes{ { 0, { 10, -22, 10, 4 } },
        { 0.7, { 2.76, -38.73, 8.1, 10.73 } }, { 1, { -1, -45, 2, 10 } }, { 1.5, {} } };
    for (const auto& [time, box] : boxes) {
        figure->show(time, -1);
        const Rectangle bounds = figure->getBounds(figure.get());
        EXPECT_NEAR(bounds.x, box.x, 0.1) << time;
        EXPECT_NEAR(bounds.y, box.y, 0.1) << time;
        EXPECT_NEAR(bounds.width, box.width, 0.1) << time;
        EXPECT_NEAR(bounds.height, box.height, 0.1) << time;
    }
    EXPECT_THROW(figure->setAnimation("fly", true), Error);
}

TEST(Skeleton, EasesAlongTheCurvesOfItsKeys)
{
    // The same curve in both spellings: as one array, and as a number followed by c2 to c4.
    for (const std::string curve : { R"([0.3333, 1, 0.6667, 1])", R"(0.3333, "c2": 1, "c3": 0.6667, "c4": 1)" }) {
        const Ref<AnimatedSkeleton> figure
            = make<AnimatedSkeleton>(read(changed(arm, "\"curve\": \"stepped\"", "\"curve\": " + curve)));
        figure->setAnimation("bend", false);
        const auto reachAt = [&](double time) { // The hand moves out by 5 while the arm turns.
            figure->show(time, -1);
            const Rectangle box = figure->getBounds(figure.get());
            // The distance from the shoulder, which is at y -20 on the display. Turning the arm
            // doesn't change it, so only the eased shift remains. The middle of the box is the
            // middle of the hand at any angle.
            return std::hypot(box.x + box.width / 2, box.y + box.height / 2 + 20);
        };
        // With control points at a third and two thirds, time runs evenly along the curve and the
        // value is 1 - (1 - t)^3. At 0.5 that is 1 - 0.125 = 0.875 of the shift by 5.
        EXPECT_NEAR(reachAt(0.5), 15 + 5 * 0.875, 0.01) << curve;
        EXPECT_NEAR(reachAt(1), 20, 0.01) << curve;
    }
}

TEST(Skeleton, TurnsTheShorterWayRound)
{
    const Ref<AnimatedSkeleton> figure = make<AnimatedSkeleton>(
        read(changed(arm, "\"angle\": 0 }", "\"angle\": 170 }, { \"time\": 0.5, \"angle\": -170 }")));
    figure->setAnimation("bend", false);
    // Halfway from 170 to -170 the short way passes 180, so the arm points left. Plain averaging
    // would give 0 and point it right.
    figure->show(0.25, -1);
    EXPECT_LT(figure->getBounds(figure.get()).right(), 0) << "over the back, not the front";
}

TEST(Skeleton, ShowsItsPartsInOneDraw)
{
    const Ref<AnimatedSkeleton> figure = make<AnimatedSkeleton>(read(arm));
    figure->setAnimation("dress", true);
    // The sleeve's corners are (0, 20), (5, 25) and (10, 20). The middle one is the mean of (0,
    // 25) and (10, 25), as each bone has half its weight. With the hand from 10 to 20 and 18 to
    // 22, the box is 20 x 7. Both share one texture, so their 1 + 2 triangles go into one draw.
    EXPECT_EQ(drawn(*figure), "mesh 0 -25 20 7 triangles 3 texture 1\n") << "and the sleeve hangs on both bones";
}

TEST(Skeleton, TellsEachEventAndPassOnce)
{
    struct Listening {
        std::string heard;
    } listening;
    const Ref<AnimatedSkeleton> figure = make<AnimatedSkeleton>(read(arm));
    figure->addSkelEventListener([&](const Value& track, const Value& event) {
        listening.heard += track.toText().string() + writeJson(event["data"]);
    });
    // The number comes from the event's definition and the string from its key in the animation;
    // the float is set by neither and is 0.
    const std::string hit = R"(0{"name":"hit","intValue":3,"floatValue":0,"stringValue":"now"})";
    figure->setAnimation("bend", true);
    // The last key is at 2, so a pass lasts 2 seconds and the event is due at 0.5 in each. The
    // steps reach 0.4, 0.5, 1.5, 2.4 and 2.6, so the second hit comes with the last of these. A
    // step of 0 tells nothing again, and one of 20 spans ten passes but tells the event once.
    for (const auto& [seconds, heard] : std::vector<std::pair<double, std::string>>{
             { 0.4, "" }, { 0.1, hit }, { 1, "" }, { 0.9, "" }, { 0.2, hit }, { 0, "" }, { 20, hit } }) {
        listening.heard.clear();
        figure->advanceTime(seconds);
        EXPECT_EQ(listening.heard, heard) << seconds;
    }
}

TEST(Skeleton, RefusesWhatIsDamaged)
{
    // In turn: a bone that is its own parent, an unknown bone, an unknown slot, a missing region,
    // a corner and a bone index out of range, vertices that end too early, a key that goes back in
    // time, a draw order beyond the two slots, and broken JSON.
    const std::vector<std::array<std::string, 2>> damages{ { "\"parent\": \"upper\"", "\"parent\": \"lower\"" },
        { "\"bone\": \"lower\"", "\"bone\": \"leg\"" }, { "\"hand\": { \"fist\"", "\"foot\": { \"fist\"" },
        { "\"path\": \"fist\"", "\"path\": \"foot\"" }, { "[0, 1, 2]", "[0, 1, 9]" }, { "2, 1, 0, 5", "2, 9, 0, 5" },
        { "1, 2, 0, 0, 1]", "1]" }, { "{ \"time\": 1, \"angle\": 90 }", "{ \"time\": -1 }" },
        { "\"offset\": 1", "\"offset\": 7" }, { "\"bones\"", "\"bones" } };
    for (const auto& [from, to] : damages)
        EXPECT_THROW(read(changed(arm, from, to)), Error) << to;
    EXPECT_THROW(read(arm, changed(atlas, "page.png", "other.png")), Error);
    EXPECT_THROW(read(arm, changed(atlas, "size: 10, 4", "size: 0, 4")), Error);
}
