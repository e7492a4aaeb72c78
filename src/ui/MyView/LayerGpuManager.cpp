#include "ui/MyView/LayerGpuManager.h"

#include "display/touch_event.h"
#include "object/statics.h"
#include "shell/MainManager.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(LayerGpuManager, Sprite, instance, LayerView, LayerTop);

Ref<LayerGpuManager> LayerGpuManager::instance;
static const Statics statics(Lifetime::Run, LayerGpuManager::instance);

void LayerGpuManager::construct()
{
    instance = this;
    addChild(LayerView);
    addChild(LayerTop);
    MainManager::getInstence()->MEM->dispatchF("gpu启动");
}

DisplayObject* LayerGpuManager::hitTest(const Point& local)
{
    DisplayObject* hit = Sprite::hitTest(local);
    return hit || !hasEventListener(TouchEvent::TOUCH) ? hit : this;
}

void LayerGpuManager::destroyF()
{
    for (const Ref<Sprite>& layer : { LayerView, LayerTop })
        while (layer->numChildren() > 0)
            Tool_ObjUtils::destroyF_One(layer->removeChildAt(0));
}
