// What the start asks of the platform.

#pragma once

#include "object/class.h"

class Config_FunAPP final : public Object {
public:
    void initF();
    void onCloseProgram();
};

template <>
Class& classOf<Config_FunAPP>();
