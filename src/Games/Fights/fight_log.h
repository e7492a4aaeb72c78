// What the server's log hears of a fight, which the client computes alone: who did what to whom, with which values.

#pragma once

#include "object/value.h"

class Fight_Role;

namespace fight_log {

Value sectionOf(const Fight_Role&); // {"bid", "name", "等级", "属性", "buff"}, as he is now.
Value nameOf(const Fight_Role&); // {"bid", "name"}
void send(const Value& record);

} // namespace fight_log
