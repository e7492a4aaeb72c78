// The order of names: signs, digits and letters without regard to case, then Chinese characters by their sound.

#pragma once

#include "object/list.h"

void sortByName(List& names);
