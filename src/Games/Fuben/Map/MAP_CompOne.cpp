#include "Games/Fuben/Map/MAP_CompOne.h"

#include "Games/Fuben/Map/MAP_CompOne_Box.h"
#include "Games/Fuben/Map/MAP_CompOne_Door.h"
#include "Games/Fuben/Map/MAP_CompOne_GodStatue.h"
#include "Games/Fuben/Map/MAP_CompOne_Portal.h"
#include "Games/Fuben/Map/MAP_CompOne_Room.h"
#include "Games/Fuben/Map/MAP_CompOne_Shop.h"
#include "Games/Fuben/Map/MAP_CompOne_Trap.h"
#include "Games/Fuben/Map/MAP_Square.h"
#include "Games/Fuben/Map/MAP_TmpMovieclip.h"
#include "Games/Fuben/ViewClass_Fuben.h"
#include "assets/MySourceManager.h"
#include "shell/MainManager.h"

REFLECT(MAP_CompOne, Object, getOneByInfo, getValue, onUnlockF, onAddAnimateToMapF, onAct_beforeMove, onAct_standOn,
    canBeControllAway, onControll_away, Name, item, Info, isHide);

Ref<MAP_CompOne> MAP_CompOne::getOneByInfo(const Value& info, const Ref<MAP_Item>& item)
{
    const Text kind = info["默认数据"]["Name"].text();
    if (kind == "宝箱")
        return make<MAP_CompOne_Box>(info, item);
    if (kind == "传送门")
        return make<MAP_CompOne_Portal>(info, item);
    if (kind == "陷阱")
        return make<MAP_CompOne_Trap>(info, item);
    if (kind == "神像")
        return make<MAP_CompOne_GodStatue>(info, item);
    if (kind == "出口")
        return make<MAP_CompOne_Door>(info, item);
    if (kind == "商人")
        return make<MAP_CompOne_Shop>(info, item);
    if (kind == "房间")
        return make<MAP_CompOne_Room>(info, item);
    return make<MAP_CompOne>(info, item);
}

void MAP_CompOne::construct(const Value& info, const Ref<MAP_Item>& thing)
{
    Info = info;
    item = thing;
    Name = info["默认数据"]["Name"].text();
    const Value found = ViewClass_Fuben::InfoFuben["解锁隐藏"][Square{ item->row, item->col }.key()];
    isHide = getValue("Hide") == Value(true) && found != Value(true);
    item->visible(!isHide);
    start();
}

void MAP_CompOne::destroyF()
{
    item = nullptr;
    retire();
}

Value MAP_CompOne::getValue(const Text& key) const
{
    const Value own = Info[key];
    return own.isAbsent() ? Info["默认数据"][key] : own;
}

Text MAP_CompOne::flag(const char* first) const
{
    const Text remembered = Info["flag"].text();
    return remembered ? remembered : first;
}

void MAP_CompOne::dispatch(const char* event, const Value& value) const
{
    MainManager::getInstence()->MEM->dispatchF(event, value);
}

void MAP_CompOne::onUnlockF()
{
    isHide = false;
    item->visible(true);
    const Ref<SwfSprite> clip = MySourceManager::getInstance()->getMcFromSwf("SWF_Fuben", "mc_探索发现动画");
    onAddAnimateToMapF(clip, "当前", nullptr);
}

// Clips

void MAP_CompOne::showLabel(const Text& key) const
{
    if (auto* clip = dynamic_cast<SwfMovieClip*>(item->Mc.get()))
        clip->gotoAndStop(getValue(key).text());
}

void MAP_CompOne::loopLabel(const Text& key) const
{
    if (auto* clip = dynamic_cast<SwfMovieClip*>(item->Mc.get()))
        clip->gotoAndPlay(getValue(key).text());
}

void MAP_CompOne::playLabel(const Text& key, const Function& onEnd) const
{
    const Text label = getValue(key).text();
    auto* clip = dynamic_cast<SwfMovieClip*>(item->Mc.get());
    if (!clip || !clip->hasLabel(label))
        return void(onEnd());
    clip->loop = false;
    clip->completeFunction = onEnd;
    clip->gotoAndPlay(label);
}

void MAP_CompOne::playEffect(const char* url, const Function& onEnd) const
{
    const Value effect = getValue("InfoAni");
    const Text clip = effect[url].text();
    const Text library = effect["swf"].text();
    onAddAnimateToMapF(clip.isEmpty() ? nullptr
                                      : MySourceManager::getInstance()->getMcFromSwf(
                                          library.isEmpty() ? item->Info["swf"].text() : library, clip),
        effect["层级"].text(), onEnd);
}

void MAP_CompOne::onAddAnimateToMapF(const Ref<SwfSprite>& clip, const Text& layer, const Function& onEnd) const
{
    const bool isAmongAll = layer.startsWith("当前"), isAbove = layer.startsWith("最上");
    if (!clip || !item->map || !(isAmongAll || isAbove)) {
        if (onEnd)
            onEnd();
        return;
    }
    const Ref<MAP_TmpMovieclip> shown = make<MAP_TmpMovieclip>(clip, onEnd);
    shown->row = item->row;
    shown->col = item->col;
    shown->x(item->x());
    shown->y(item->y());
    isAmongAll ? item->map->addMcToLayerUp(shown) : item->map->addMcToTop(shown);
}
