// A question that the player answers with "确定" or "取消".

#pragma once

#include "object/function.h"

void askPlayer(const Text& question, const Function& onAnswer); // `onAnswer` gets true or false.
