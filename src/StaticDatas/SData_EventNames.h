// The events that screens and models tell each other on the hub.

#pragma once

#include "StaticDatas/SData_EventNames_words.h"
#include "object/class.h"

class SData_EventNames final : public Object, public SData_EventNames_Words { };
