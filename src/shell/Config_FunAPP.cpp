#include "shell/Config_FunAPP.h"

#include "device/device.h"

REFLECT(Config_FunAPP, Object, initF, onCloseProgram);

void Config_FunAPP::initF() { Device::current().keepAwake(true); }
void Config_FunAPP::onCloseProgram() { Device::current().exit(); }
