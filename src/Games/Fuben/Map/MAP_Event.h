// Something that waits on a square of the map: a band of monsters, or what they left.

#pragma once

#include "display/container.h"

class MAP_Square;

class MAP_Event : public Sprite {
public:
    MAP_Event();
    ~MAP_Event() override;
    static Ref<MAP_Event> getOneByInfo(const Value& info, int row, int column);
    void destroyF() { dispose(); }
    void dispose() override;

    virtual void setInfo(const Value& info); // The map's entry, which remembers the flag.
    Value getValue(const Text& key) const;
    Value Flag() const { return m_flag; } // The flag; null until the party was here.
    virtual void Flag(const Value&);

    void onVisible(bool isShown);
    virtual void onShowMC() { }

    // True: the event takes over, and the party stops.
    virtual bool onAct_standOn() { return false; }
    virtual bool onAct_near() { return false; }
    virtual bool canBeControllAway() const { return false; } // True: a tap from the next square reaches it.
    virtual void onControll_away() { }

    Ref<MAP_Square> map; // The map; null once the event is gone.
    Ref<DisplayObject> Mc; // The picture while it is on the screen.
    Value Info;
    int row = 0;
    int col = 0;
    int renderIndex = 1005;

private:
    Value m_flag = nullptr;
};

template <>
Class& classOf<MAP_Event>();
