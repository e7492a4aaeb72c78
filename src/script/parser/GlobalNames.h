// The functions that every script knows.

#pragma once

#include "script/parser/GenTree.h"

void enterGlobalNames(GenTree::Names&);
