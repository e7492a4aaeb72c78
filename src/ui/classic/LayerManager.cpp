#include "ui/classic/LayerManager.h"

#include "display/stage.h"
#include "object/statics.h"
#include "shell/Config.h"
#include "shell/MainManager.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(
    LayerManager, Object, getInstence, init, onResizeF, onFitToScreen, onClearAllF, fit, stage, viewLayer, topLayer);

static Ref<LayerManager> instence;
static const Statics statics(Lifetime::Restart, [] {
    if (instence)
        instence->destroyF();
});
static const Statics fitSetting(Lifetime::Run, LayerManager::fit);

Ref<LayerManager> LayerManager::getInstence()
{
    if (!instence)
        instence = make<LayerManager>();
    return instence;
}

void LayerManager::init(const Ref<Stage>& stage)
{
    this->stage = stage;
    for (Ref<Sprite>* layer : { &viewLayer, &topLayer }) {
        *layer = make<Sprite>();
        stage->addChild(*layer);
    }
    MainManager::getInstence()->MEM->addListenF(Config::Event_StageSizeChange, bind<&LayerManager::onResizeF>(this));
}

bool LayerManager::isCovered()
{
    const Ref<Sprite> layer = getInstence()->viewLayer;
    return layer && layer->getChildByName(cover);
}

void LayerManager::onResizeF()
{
    for (const Ref<Sprite>& layer : { viewLayer, topLayer }) {
        if (!layer)
            continue;
        const Value& scale = Config::stageScale;
        if (Config::TypeFit == Config::Stretch) {
            layer->scaleX(scale[0].number());
            layer->scaleY(scale[1].number());
        } else {
            layer->scale(scale.number());
        }
        if (Config::TypeFit != Config::Cover) {
            layer->x(Config::stageRec.x);
            layer->y(Config::stageRec.y);
        } else if (fit) {
            layer->x(std::trunc((Config::deviceWidth - Config::stageW * scale.number()) / 2));
            layer->y(std::trunc((Config::deviceHeight - Config::stageH * scale.number()) / 2));
        }
    }
}

void LayerManager::onFitToScreen(const Ref<DisplayObject>& target, double width, double height)
{
    if (Config::TypeFit != Config::Cover)
        return;
    if (width == 0)
        width = target->width();
    if (height == 0)
        height = target->height();
    target->scale(Config::stageScaleInfo["屏幕w"].number() / width);
    target->y((Config::stageH - height) / 2);
}

void LayerManager::onClearAllF()
{
    for (const Ref<Sprite>& layer : { viewLayer, topLayer })
        while (layer && layer->numChildren() > 0)
            Tool_ObjUtils::destroyF_One(layer->removeChildAt(0));
}

void LayerManager::destroyF()
{
    for (Ref<Sprite>* layer : { &viewLayer, &topLayer })
        if (const Ref<Sprite> old = std::exchange(*layer, nullptr))
            old->removeFromParent();
    stage = nullptr;
    retire();
    if (instence == this)
        instence = nullptr; // The last reference may have been this one.
}
