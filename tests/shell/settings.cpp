#include "shell/running_loop.h"

#include "object/console.h"
#include "shell/Config.h"

namespace {

class Settings : public RunningLoop {
protected:
    Settings() { Config::mStage = Screen::current().classic; }
};

} // namespace

TEST_F(Settings, FitTheDesignStageToTheDevice)
{
    const double wide = 2340.0 / 1136, tall = 768.0 / 640;
    const Value none;
    const struct {
        int fit, width, height;
        Value scale;
        Rectangle place;
        Value visible;
    } cases[] = {
        { Config::Cover, 1136, 640, 1, { 0, 0, 1136, 640 }, list({ 1136, 640 }) },
        { Config::Cover, 2340, 1080, wide, { 0, 0, 2340, 640 * wide }, list({ 2340 / wide, 1080 / wide }) },
        { Config::Cover, 1024, 768, tall, { 0, 0, 1136 * tall, 768 }, list({ 1024 / tall, 640 }) },
        { Config::FitInside, 2340, 1080, 1.6875, { 211, 0, 1917, 1080 }, none },
        { Config::Stretch, 2272, 640, list({ 2, 1 }), { 0, 0, 2272, 640 }, none },
    };
    for (const auto& [fit, width, height, scale, place, visible] : cases) {
        SCOPED_TRACE(std::to_string(width) + " " + std::to_string(fit));
        device.resize(width, height);
        Config::stageScaleInfo = {};
        Config::TypeFit = fit;
        Config::onResizeF();
        EXPECT_EQ(Config::stageScale.toText(), scale.toText());
        EXPECT_EQ(Config::stageRec, place);
        EXPECT_EQ(Config::stageScaleInfo["屏幕w"], visible[0]);
        EXPECT_EQ(Config::stageScaleInfo["屏幕h"], visible[1]);
    }
}

TEST_F(Settings, FollowTheDevice)
{
    loop->MEM->addListenF(Config::Event_StageSizeChange, a);
    Config::onResizeF();
    EXPECT_EQ(heard, "");
    Config::initF();
    EXPECT_EQ(Config::MainDevice, "AND");
    device.resize(640, 640);
    EXPECT_EQ(heard, "a");
    EXPECT_EQ(Config::deviceWidth, 640);
}

TEST_F(Settings, KeepWhatTheGameWasDoing)
{
    std::string lines;
    Console::onLine = [&](std::string_view line) { lines.append(line) += '\n'; };
    Text hooked;
    Config::FunLog = [&](Text line) { hooked = line; };
    Config::Log({});
    Config::Log({ "hp", 5 });
    EXPECT_EQ(lines, "hp  5\n");
    EXPECT_EQ(hooked, "hp  5");

    Config::addErrorMessage({ "fight", 3 });
    Config::canErrorMessage = false;
    Config::addErrorMessage({ "town" });
    EXPECT_EQ(Config::nowErrorMessage, "fight  3");
    Config::canErrorMessage = true;
    Config::addErrorMessage({});
    EXPECT_FALSE(Config::nowErrorMessage);

    EXPECT_THROW(Config::onThrowError("broken"), Error);
    Config::FunThrowError = [&](Text text) { hooked = text; };
    Config::onThrowError("broken");
    EXPECT_EQ(hooked, "broken");
}
