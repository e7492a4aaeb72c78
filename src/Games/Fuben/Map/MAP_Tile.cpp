#include "Games/Fuben/Map/MAP_Tile.h"

#include "assets/MySourceManager.h"
#include "assets/atlas/ISwfClip.h"
#include "object/statics.h"

#include <map>

REFLECT(MAP_Tile, Sprite, getValue, readonly(Name), Mc, Info, row, col);
REFLECT(MAP_Ground, MAP_Tile);

static constexpr std::size_t mostWaiting = 100; // Pictures of one kind
static std::map<std::string, std::vector<Ref<DisplayObject>>> s_pictures; // Pictures by the tile's name.
static const Statics statics(Lifetime::Restart, [] { MAP_Tile::clearPictures(); });

void MAP_Tile::construct(const Value& info)
{
    Info = info;
    touchable(false);
    auto& waiting = s_pictures[Name().string()];
    if (waiting.empty()) {
        Mc = MySourceManager::getInstance()->getObjFromSwf(Info["swf"].text(), Info["url"].text());
    } else {
        Mc = waiting.back();
        waiting.pop_back();
    }
    if (!Mc)
        return;
    addChild(Mc);
    if (auto* clip = dynamic_cast<ISwfClip*>(Mc.get())) {
        clip->loop = true;
        clip->play();
    }
}

void MAP_Tile::dispose()
{
    if (const Ref<DisplayObject> picture = std::exchange(Mc, nullptr)) {
        picture->removeFromParent();
        if (auto* clip = dynamic_cast<ISwfClip*>(picture.get())) {
            clip->completeFunction = nullptr;
            clip->gotoAndStop(0);
        }
        if (auto& waiting = s_pictures[Name().string()]; waiting.size() < mostWaiting)
            waiting.push_back(picture);
        else
            picture->dispose();
    }
    Sprite::dispose();
    retire();
}

void MAP_Tile::clearPictures()
{
    for (const auto& [name, waiting] : std::exchange(s_pictures, {}))
        for (const Ref<DisplayObject>& picture : waiting)
            picture->dispose();
}
