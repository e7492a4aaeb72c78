// The ancient god who goes along into dungeons. What he can do costs rage, which fights raise.

#pragma once

#include "object/class.h"

class AssistanceModel final : public Object {
public:
    void setData(const Value& info); // {"baseid", "等级", "星级", "技能id", "技能等级"}. The rage stays.
    void destroyF();

    int baseID = 0;
    int lv = 0;
    int rank = 0;
    int sid = 0; // Of the skill; 0 or less for none.
    int slv = 0;

    int nowPower() const { return m_nowPower; } // Between 0 and maxPower.
    void nowPower(int);
    int maxPower() const { return m_maxPower; }
    void maxPower(int);

private:
    int m_nowPower = 0;
    int m_maxPower = 100;
};

template <>
Class& classOf<AssistanceModel>();
