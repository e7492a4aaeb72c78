// A trap, "空闲" until it is "触发完毕", sprung, or "解除完毕", disarmed. It can be disarmed from three squares away.

#pragma once

#include "Games/Fuben/Map/MAP_CompOne.h"

class RoleModel;

class MAP_CompOne_Trap final : public MAP_CompOne {
public:
    Text NowFlag() const { return flag("空闲"); }
    // Each plays its clip, and then the hub hears "陷阱结束".
    void onBreakF(); // Disarmed
    void onHurtF(const Value& damage, const Ref<RoleModel>& role); // Sprung. `role`: whom it hurt, or null.

    bool onAct_standOn() override;
    bool canBeControllAway() const override { return NowFlag() == "空闲"; }
    void onControll_away() override;

private:
    void start() override;
    void end(const Text& flag, const char* label, const char* effect);
    void showDamage(const Value& damage, const Ref<RoleModel>& role) const;
};

template <>
Class& classOf<MAP_CompOne_Trap>();
