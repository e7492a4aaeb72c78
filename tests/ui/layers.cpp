#include "shell/running_loop.h"

#include "display/shape.h"
#include "shell/Config.h"
#include "ui/MyView/LayerGpuManager.h"
#include "ui/classic/LayerManager.h"

namespace {

class Layers : public RunningLoop {
protected:
    Layers() { Config::mStage = Screen::current().classic; }

    // The place of a layer's point on the screen.
    static Point place(const Ref<Sprite>& layer, double x, double y) { return layer->localToGlobal({ x, y }); }
};

} // namespace

TEST_F(Layers, FitTheDevice)
{
    const Ref<LayerManager> layers = LayerManager::getInstence();
    EXPECT_EQ(place(layers->topLayer, 10, 10), (Point{ 10, 10 })) << "before the first fit";
    const struct {
        int fit, width, height;
        Point corner, middle;
    } cases[] = {
        { Config::Cover, 2272, 1280, { 0, 0 }, { 1136, 640 } },
        { Config::Cover, 2272, 1080, { 0, -100 }, { 1136, 540 } },
        { Config::Cover, 1000, 640, { -68, 0 }, { 500, 320 } },
        { Config::FitInside, 2272, 1380, { 0, 50 }, { 1136, 690 } },
        { Config::Stretch, 2272, 640, { 0, 0 }, { 1136, 320 } },
    };
    for (const auto& [fit, width, height, corner, middle] : cases) {
        SCOPED_TRACE(std::to_string(width) + " " + std::to_string(fit));
        Config::TypeFit = fit;
        device.resize(width, height);
        Config::onResizeF(true);
        EXPECT_EQ(place(layers->viewLayer, 0, 0), corner);
        EXPECT_EQ(place(layers->topLayer, 568, 320), middle);
    }
}

TEST_F(Layers, AreNewAfterARestart)
{
    const Ref<Stage> classic = Screen::current().classic;
    const Ref<Sprite> old = LayerManager::getInstence()->topLayer;
    EXPECT_EQ(classic->getChildIndex(old), 1);
    loop->destroyF();
    EXPECT_EQ(classic->numChildren(), 0);
    LayerManager::getInstence()->onResizeF(); // The manager has no layers yet.
    MainManager::getInstence()->init(classic);
    EXPECT_EQ(classic->numChildren(), 2);
    EXPECT_NE(LayerManager::getInstence()->topLayer, old);
}

TEST_F(Layers, OfTheGpuDisplayAnnounceItAndReleaseWhatTheyHold)
{
    bool isThere = false;
    loop->MEM->addListenF(
        "gpu启动", [&] { isThere = LayerGpuManager::instance && LayerGpuManager::instance->LayerTop; });
    const Ref<GpuDisplay> display
        = make<GpuDisplay>(&classOf<LayerGpuManager>(), Rectangle{ 0, 0, 1136, 640 }, 1136, 640);
    display->start();
    EXPECT_FALSE(isThere);
    device.step();
    EXPECT_TRUE(isThere);

    const Ref<LayerGpuManager> root = LayerGpuManager::instance;
    EXPECT_EQ(root->getChildAt(0), root->LayerView);
    EXPECT_EQ(root->getChildAt(1), root->LayerTop);
    const int before = classOf<Shape>().live;
    for (const Ref<Sprite>& layer : { root->LayerView, root->LayerTop, root->LayerTop })
        layer->addChild(make<Shape>());
    root->destroyF();
    EXPECT_EQ(classOf<Shape>().live, before);
    EXPECT_EQ(root->numChildren(), 2);
    display->dispose();
}
