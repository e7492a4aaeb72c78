// Asks whether a trait shall be locked, unlocked or cured, and tells what that costs.

#pragma once

#include "ui/PriceWindow.h"

class Hospital_WinCure final : public PriceWindow {
public:
    void construct(const Function& fun, int trait, bool isGood, bool isLocked);
    static const char* operation(bool isGood, bool isLocked) { return !isGood ? "治疗" : isLocked ? "解锁" : "锁定"; }

private:
    Value price() const override;
    void onPrice(const Value& price) override;

    int m_trait = 0;
    Text m_operation;
};

template <>
Class& classOf<Hospital_WinCure>();
