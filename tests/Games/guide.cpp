// The tutorial, over a screen that stands for all that show it.

#include "Games/Models/views/GuideModel.h"
#include "Games/screens.h"

namespace {

// Plays the screen that owns a guide: it tells where things lie and writes down what it gets back.
// GuideModel reaches it by method name, which is why the three methods are listed in REFLECT
// below.
class GuidedScreen final : public Object {
public:
    // The space ends each result, so two calls can be told from one, and a missing result reads as
    // "null ".
    void onGuideBack(const Value& result) { heard += writeJson(result) + " "; }
    // One button is known, at 300,500, which is where the cases tap; another name gives null.
    Value getBtnPosition(const Text& name) { return name == "btn_战斗" ? Point{ 300, 500 }.toValue() : nullptr; }
    // Ten pixels to a cell: [21,22] lies at 210,220.
    Value getPosition(const Value& cell) { return Point{ cell[0].number() * 10, cell[1].number() * 10 }.toValue(); }
    std::string heard;
};

class Guide : public Screens {
protected:
    // Starts a guide and waits until it has drawn something. The guide is not kept here, since
    // GuideModel::instance refers to it while it runs.
    void show(const char* module, const std::string& step)
    {
        make<GuideModel>(host, module, parseJson(step));
        // A guide may end by itself, for instance when its picture is missing, so a cleared
        // instance ends the wait as well.
        waitFor([] { return !GuideModel::instance || GuideModel::instance->numChildren() > 0; });
        device.step(2);
    }
    // Empties the text as it reads it, so each check sees just what came since the last one.
    std::string heard() { return std::exchange(host->heard, ""); }

    Ref<GuidedScreen> host = make<GuidedScreen>();
};

} // namespace

REFLECT(GuidedScreen, Object, onGuideBack, getBtnPosition, getPosition);

TEST_F(Guide, PointsAtWhatThePlayerShallTapAndHandsTheTapOn)
{
    struct Case {
        const char* step;
        const char* taps; // Taps: where, and what the host then hears.
        const char* heard;
        const char* reported;
    };
    // Each step begins with the value of url, because the call below puts the opening of the
    // object before it. A step with next reports that number as progress in request 120; one
    // without it must send nothing. With down, the case holds the press for some frames, and the
    // host still hears a single click.
    for (const auto& [step, taps, heard, reported] :
        std::initializer_list<Case>{ { R"("spr_Guide_出击","类型":"界面按钮","btn":"btn_战斗"})",
                                         "tap 300 500 \n step 2", R"({"type":"click","btn":"btn_战斗"} )", "" },
            { R"("spr_Guide_出击","类型":"界面按钮","btn":"btn_战斗","next":3,"down":true})",
                "press 300 500 \n step 3 \n release 300 500 \n step 2", R"({"type":"click","btn":"btn_战斗"} )",
                R"({"模块":"主线","进度":3})" },
            { R"("spr_Guide_陷阱","类型":"界面坐标","btn":[21,22],"next":6})", "tap 210 220 \n step 3",
                R"({"type":"click","坐标":[21,22]} )", R"({"模块":"主线","进度":6})" },
            { R"("spr_Guide_陷阱","类型":"屏幕坐标","坐标":[700,420]})", "tap 700 420 \n step 2", "null ", "" },
            { R"("spr_Guide_补给","类型":"自身按钮","btn":"btn_战斗","next":1})", "tap btn_知道了 \n step 3", "null ",
                R"({"模块":"主线","进度":1})" } }) {
        show("主线", R"({"swf":"SWF_Guide","url":)" + std::string(step));
        play("tap 1000 80 \n step 2"); // A tap beside it
        EXPECT_EQ(this->heard(), "") << step;
        // Forgets earlier requests, so that the text read after the taps belongs to this case.
        asked("");
        play(taps);
        EXPECT_EQ(this->heard(), heard) << step;
        const std::string sent = asked("120 ");
        // An empty expectation is a demand as well: request 120 must not go out at all.
        EXPECT_TRUE(*reported ? sent.find(reported) != sent.npos : sent.empty()) << step << sent;
        EXPECT_FALSE(GuideModel::instance);
    }
}

TEST_F(Guide, PointsAtTheSamePlaceOnEveryScreen)
{
    // On a screen of another size the guide's own coordinates may be shifted or scaled, so the
    // place is compared in global ones.
    play("device size 1560x640 \n step 3");
    show("主线", R"({"类型":"界面按钮","swf":"SWF_Guide","url":"spr_Guide_出击","btn":"btn_战斗"})");
    const Ref<DisplayObject> pointer = findNode("指定位置");
    const Point place = pointer->parent()->localToGlobal({ pointer->x(), pointer->y() });
    EXPECT_NEAR(place.x, 300, 0.01);
    EXPECT_NEAR(place.y, 500, 0.01);
}

TEST_F(Guide, EndsWhateverIsMissing)
{
    // No step at all: the host is answered within the constructor, before a single frame has
    // passed.
    make<GuideModel>(host, "主线", nullptr);
    EXPECT_EQ(heard(), "null ");
    EXPECT_FALSE(GuideModel::instance);

    // The server refuses the progress, yet the host is freed and the player sees no notice.
    play(R"(server answer 120 {"结果": false})");
    make<GuideModel>(host, "酒馆", parseJson(R"({"next":1})")); // A guide without a picture.
    device.step(3);
    EXPECT_EQ(heard() + said(), "null ");
    EXPECT_NE(asked("120 ").find(R"({"模块":"酒馆","进度":1})"), std::string::npos);

    // The warning has to be announced before the guide looks for its picture.
    expectWarning("SWF_Guide has no spr_nothing");
    show("酒馆", R"({"类型":"界面按钮","swf":"SWF_Guide","url":"spr_nothing","btn":"btn_战斗"})");
    device.step(3);
    EXPECT_EQ(heard(), "null ") << "the host would stay busy";

    make<GuideModel>(host, "酒馆", parseJson(R"({"next":1})"));
    // Destroyed before a frame has passed, with its progress possibly still on the way. The host
    // must hear nothing afterwards, and a line in the log is the one trace.
    GuideModel::instance->destroyF();
    EXPECT_EQ(said(), "") << "nobody would take the indicator away";
    device.step(3);
    EXPECT_EQ(heard(), "");
    EXPECT_NE(log.find("已经清理的指引界面！！！！"), std::string::npos);
}
