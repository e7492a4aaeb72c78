#include "Games/Models/AssistanceModel.h"

REFLECT(AssistanceModel, Object, setData, baseID, lv, rank, sid, slv, nowPower, maxPower);

void AssistanceModel::setData(const Value& info)
{
    baseID = info["baseid"].integer();
    lv = info["等级"].integer();
    rank = info["星级"].integer();
    sid = info["技能id"].integer();
    slv = info["技能等级"].integer();
}

void AssistanceModel::destroyF() { }

void AssistanceModel::nowPower(int power) { m_nowPower = std::clamp(power, 0, std::max(m_maxPower, 0)); }

void AssistanceModel::maxPower(int power)
{
    m_maxPower = power;
    nowPower(m_nowPower);
}
