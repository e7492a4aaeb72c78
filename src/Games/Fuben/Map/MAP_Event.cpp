#include "Games/Fuben/Map/MAP_Event.h"

#include "Games/Fuben/Map/MAP_EventEnemy.h"
#include "Games/Fuben/Map/MAP_EventPicks.h"
#include "Games/Fuben/Map/MAP_Square.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(MAP_Event, Sprite, getOneByInfo, setInfo, getValue, Flag, onVisible, onShowMC, onAct_standOn, onAct_near,
    canBeControllAway, onControll_away, map, Mc, Info, row, col, renderIndex);

MAP_Event::MAP_Event() = default;
MAP_Event::~MAP_Event() = default;

Ref<MAP_Event> MAP_Event::getOneByInfo(const Value& info, int row, int column)
{
    const Text kind = info["默认数据"]["Name"].text();
    Ref<MAP_Event> event;
    if (kind == "怪物点")
        event = make<MAP_EventEnemy>();
    else if (kind == "拾取")
        event = make<MAP_EventPicks>();
    else
        event = make<MAP_Event>();
    event->touchable(false);
    event->visible(false);
    event->row = row;
    event->col = column;
    event->setInfo(info);
    return event;
}

void MAP_Event::dispose()
{
    const Ref<MAP_Event> kept = this;
    destroy(Mc);
    map = nullptr;
    Info = nullptr;
    Sprite::dispose();
    retire();
}

void MAP_Event::setInfo(const Value& info)
{
    Info = info;
    if (const Value flag = info["flag"]; !flag.isAbsent())
        m_flag = flag;
}

Value MAP_Event::getValue(const Text& key) const
{
    if (const Value own = Info[key]; !own.isAbsent())
        return own;
    const Value usual = Info["默认数据"][key];
    return usual.isAbsent() ? Value(nullptr) : usual;
}

void MAP_Event::Flag(const Value& flag)
{
    m_flag = flag;
    if (Info.isObject())
        Info.set("flag", flag);
}

void MAP_Event::onVisible(bool isShown)
{
    visible(isShown);
    if (isShown)
        onShowMC();
    else if (Mc)
        destroy(Mc);
}
