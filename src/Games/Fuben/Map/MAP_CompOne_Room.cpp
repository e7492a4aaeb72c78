#include "Games/Fuben/Map/MAP_CompOne_Room.h"

REFLECT(MAP_CompOne_Room, MAP_CompOne, readonly(NowFlag));

bool MAP_CompOne_Room::onAct_standOn()
{
    if (NowFlag().contains("完毕"))
        return false;
    dispatch("进入区域", item);
    remember("完毕");
    return false;
}
