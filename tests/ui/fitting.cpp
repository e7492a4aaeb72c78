#include "assets/atlas/SwfSprite.h"
#include "display/quad.h"
#include "object/console.h"
#include "object/json.h"
#include "object/statics.h"
#include "shell/Config.h"
#include "shell/Tool_Function.h"
#include "ui/Tools/Tool_ViewFit.h"
#include "warnings.h"

#include <gtest/gtest.h>

#include <sstream>

namespace {

struct Fitting : testing::Test {
    Fitting()
    {
        Config::TypeFit = Config::Cover;
        Console::onLine = [this](std::string_view line) { log.append(line).append("\n"); };
    }
    ~Fitting() override { Statics::reset(Lifetime::Run); }

    enum Device { Low, Narrow, AsDesigned }; // 2160 x 1080, 2048 x 1536, 1136 x 640
    static void show(Device device)
    {
        const Point pixels[] = { { 2160, 1080 }, { 2048, 1536 }, { 1136, 640 } };
        const auto [width, height] = pixels[device];
        Config::deviceWidth = static_cast<int>(width);
        Config::deviceHeight = static_cast<int>(height);
        const double scale = std::max(width / 1136, height / 640);
        Config::stageScaleInfo = record({ { "屏幕w", width / scale }, { "屏幕h", height / scale } });
    }
    // A layout from names and boxes, "a 20 560 200 60, b ...", and a record in JSON.
    static Ref<SwfSprite> layout(const std::string& boxes, const std::string& record)
    {
        const Ref<SwfSprite> sprite = make<SwfSprite>();
        sprite->classLink = "spr_View";
        if (!record.empty())
            sprite->metaData = parseJson(R"({"适配":{)" + record + "}}");
        std::istringstream words(boxes);
        std::string name;
        for (double x, y, width, height; words >> name >> x >> y >> width >> height;) {
            const Ref<DisplayObject> child = sprite->addChild(make<Quad>(width, height));
            child->name = name == "-" ? "" : name;
            child->x(x);
            child->y(y);
        }
        return sprite;
    }
    static std::string boxes(const Ref<SwfSprite>& layout)
    {
        std::ostringstream text;
        for (const Ref<DisplayObject>& child : layout->children()) {
            const Rectangle box = child->getBounds(layout.get());
            text << child->name.string();
            for (const double number : { box.x, box.y, box.width, box.height })
                text << ' ' << std::round(number * 100) / 100;
            text << ' ';
        }
        return text.str();
    }

    struct Case {
        const char* what;
        Device device;
        const char* before;
        const char* record;
        const char* after;
    };
    std::string log;
};

} // namespace

TEST_F(Fitting, LayoutsKeepToTheirEdgesAndShrink)
{
    const Case cases[] = {
        { "corner", Low, "a 20 560 200 60", "", "a 20 497 177.5 53.25 " },
        { "corner", Narrow, "a 1000 20 100 60", "", "a 751.17 20 75.12 45.07 " },
        { "as designed", AsDesigned, "a 20 560 200 60 - 500 300 10 10", "", "a 20 560 200 60  500 300 10 10 " },
        { "background", Narrow, "a 0 0 1136 640", "", "a -141.33 0 1136 640 " },
        { "a bar goes left whatever its entry says", Low, "a 5 0 1136 50", R"("a":{"类型":"右下"})",
            "a 5 0 1008.2 44.38 " },
        { "anchors of the entry", Low, "a 20 560 200 60", R"("a":{"x":"中","y":"上"})", "a 31.25 497 177.5 53.25 " },
        { "no scale", Low, "a 20 560 200 60", R"("a":{"缩放":"x"})", "a 20 490.25 200 60 " },
        { "forced box", Low, "a 20 300 10 10", R"("a":{"强制rec":[null,560,null,60]})", "a 20 266.25 8.88 8.88 " },
        { "group", Low, "a 900 560 100 60 b 1010 560 100 60", R"("合并1":{"包含":["a","b","gone"],"类型":"右下"})",
            "a 923.63 497 88.75 53.25 b 1021.25 497 88.75 53.25 " },
        { "links follow in any order", Low, "a 20 560 200 60 b 30 540 10 10 c 210 570 10 10",
            R"("b":{"类型":"关联","tar":"c","ss":"无"},"c":{"类型":"关联","tar":"a","关联方式":"右下"},
            "d":{"类型":"关联","tar":"a"})",
            "a 20 497 177.5 53.25 b 8.63 475.88 10 10 c 188.63 505.88 8.88 8.88 " },
        { "a link without its target stays", Low, "a 20 560 200 60", R"("a":{"类型":"关联","tar":"b"})",
            "a 20 560 200 60 " },
    };
    for (const auto& [what, device, before, record, after] : cases) {
        show(device);
        const Ref<SwfSprite> sprite = layout(before, record);
        Tool_ViewFit::onViewFitF(sprite);
        EXPECT_EQ(boxes(sprite), after) << what;
    }
    Config::TypeFit = Config::FitInside;
    const Ref<SwfSprite> sprite = layout("a 20 560 200 60", "");
    Tool_ViewFit::onViewFitF(sprite);
    EXPECT_EQ(boxes(sprite), "a 20 560 200 60 ");
}

TEST_F(Fitting, ScreensKeepSizesUnlessTheirRecordsScale)
{
    expectWarning("spr_View的meta适配信息错误，没有c子对象");
    expectWarning("spr_View的meta适配信息错误，没有b子对象");
    expectWarning("spr_View的meta适配信息错误，a的关联父对象为null");
    const Case cases[] = {
        { "corner", Low, "a 20 560 200 60", "", "a 20 490.25 200 60 " },
        { "as designed", AsDesigned, "a 20 560 200 60 b 0 0 1136 640", R"("c":{})", "a 20 560 200 60 b 0 0 1136 640 " },
        { "background with a record", Narrow, "a 0 0 1136 640", R"("b":{})", "a 0 0 853.33 640 " },
        { "background without", Narrow, "a 0 0 1136 640", "", "a -141.33 0 1136 640 " },
        { "kept margins", Low, "a 40 100 1056 400", R"("a":{"缩放":"距离"})", "a 40 88.75 1056 328 " },
        { "kept margins across take the height along", Narrow, "a 100 0 936 100", R"("a":{"缩放x":"距离"})",
            "a 75.12 0 653.33 69.8 " },
        { "scaled", Low, "a 20 560 200 60", R"("a":{"缩放":"1"})", "a 20 497 177.5 53.25 " },
        { "scaled as the width is", Low, "a 20 560 200 60", R"("a":{"缩放":"比例"})", "a 20 490.25 200 60 " },
        { "group of one", Low, "a 900 560 100 60", R"("合并1":{"包含":["a"],"缩放":1,"类型":"右下"})",
            "a 911.25 497 88.75 53.25 " },
        { "spread", Low, "a 10 100 50 50 b 10 200 50 50 c 10 350 50 50", R"("合并1":{"包含":["a","b","c"],"间隔y":1})",
            "a 10 88 50 50 b 10 196 50 50 c 10 304 50 50 " },
        { "spread where they would overlap", Low, "a 10 100 50 50 b 10 150 50 50",
            R"("合并1":{"包含":["a","b"],"间隔y":1})", "a 10 88 44 44 b 10 132 44 44 " },
        { "links", Low, "a 20 560 200 60 b 30 570 10 10 c 30 580 10 10",
            R"("a":{"缩放":1},"b":{"类型":"关联","tar":"a"},"c":{"类型":"关联","tar":"a","sy":1})",
            "a 20 497 177.5 53.25 b 30 507 10 10 c 28.88 514.75 8.88 8.88 " },
    };
    for (const auto& [what, device, before, record, after] : cases) {
        show(device);
        const Ref<SwfSprite> sprite = layout(before, record);
        Tool_Function::onFitViewToScreen(sprite);
        EXPECT_EQ(boxes(sprite), after) << what;
    }
    log.clear();
    Tool_Function::onFitViewToScreen(layout("a 0 0 1 1", R"("a":{"类型":"关联","tar":"b"},"c":{},"合并1":{})"));
    EXPECT_EQ(log, "spr_View的meta适配信息错误，a的关联父对象为null\nspr_View的meta适配信息错误，没有c子对象\n");
    Config::TypeFit = Config::FitInside;
    log.clear();
    Tool_Function::onFitViewToScreen(make<SwfSprite>());
    EXPECT_EQ(log, "不需要适配\n");
}

TEST_F(Fitting, WindowsOfTheFinerKinds)
{
    const auto fit = [](Device device, double type) {
        show(device);
        const Ref<SwfSprite> root = layout("", ""), window = layout("back 0 0 1136 700 a 100 100 100 100", "");
        root->addChild(window);
        Tool_ViewFit::onWindowFitScreen(window, type);
        std::ostringstream text;
        for (const Ref<DisplayObject>& child : window->children()) {
            const Rectangle box = child->getBounds(root.get());
            for (const double number : { box.x, box.y, box.width, box.height })
                text << std::round(number) << ' ';
        }
        return text.str();
    };
    EXPECT_EQ(fit(Low, 4.1), "64 0 1008 621 153 89 89 89 ");
    EXPECT_EQ(fit(Low, 4.2), "0 -66 1136 621 153 89 89 89 ");
    EXPECT_EQ(fit(Narrow, 4.2), fit(Narrow, 4));
    EXPECT_EQ(fit(Narrow, 5), "0 0 853 526 75 75 75 75 ");
    EXPECT_EQ(fit(Low, 6), "0 0 1008 621 89 89 89 89 ");
    EXPECT_EQ(fit(Low, 7), "0 0 1136 700 100 100 100 100 ");
}
