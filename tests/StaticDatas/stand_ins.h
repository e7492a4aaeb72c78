// A kind of buffs and one of skills that tables can create.

#pragma once

#include "object/class.h"

// Remembers what it was created with. Rows name it "Fight_Buff_Probe" or "Fight_Action_Probe".
class Probe : public Object {
public:
    void construct(Arguments given) { arguments->items.assign(given.begin(), given.end()); }
    void setDefaultValueByDic(const Value& row) { applied = list({ Lv, row }); }

    Ref<List> arguments = list();
    int Lv = 0;
    Ref<List> applied;
};

void registerStandIns();
