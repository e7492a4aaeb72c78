// What a thing on the map can do: the base of chests, portals, traps and the like, and itself a thing that does
// nothing. It tells the hub what the party wants, and the dungeon's screen asks the server.

#pragma once

#include "Games/Fuben/Map/MAP_Item.h"
#include "assets/atlas/SwfSprite.h"

class MAP_CompOne : public Object {
public:
    static Ref<MAP_CompOne> getOneByInfo(const Value& info, const Ref<MAP_Item>& item);
    void construct(const Value& info, const Ref<MAP_Item>& item);
    virtual void destroyF();

    Value getValue(const Text& key) const; // The thing's own value, else that of its kind.
    void onUnlockF(); // Called when a hidden thing was found.
    // `layer`: "当前..." among all that stands on the map, "最上..." above. The callback comes at once without a clip.
    void onAddAnimateToMapF(const Ref<SwfSprite>& clip, const Text& layer, const Function& onEnd) const;

    virtual bool onAct_beforeMove() { return false; } // True: the party can't step there.
    virtual bool onAct_standOn() { return false; } // True: the party stops.
    virtual bool canBeControllAway() const { return false; } // True: a tap reaches it.
    virtual void onControll_away() { }

    Text Name; // "宝箱", "传送门", "陷阱", "神像", "出口", "商人", "房间"
    Ref<MAP_Item> item;
    Value Info; // The map's entry, which remembers the flag.
    bool isHide = false;

protected:
    virtual void start() { } // Shows the flag.
    Text flag(const char* first) const; // The flag that the map remembers.
    void remember(const Text& flag) const { Info.set("flag", flag); }
    void dispatch(const char* event, const Value& value) const;

    // The labels of the item's clip. What a picture or a poor clip lacks has ended at once.
    void showLabel(const Text& key) const; // Shows the label and stands still.
    void loopLabel(const Text& key) const;
    void playLabel(const Text& key, const Function& onEnd) const;
    void playEffect(const char* url, const Function& onEnd = nullptr) const; // Plays a clip of "InfoAni".
};

template <>
Class& classOf<MAP_CompOne>();
