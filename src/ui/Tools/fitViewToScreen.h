// The fitter that most screens call, as Tool_Function::onFitViewToScreen. Unlike Tool_ViewFit it keeps the size of all
// that the layout's metadata does not ask to scale.

#pragma once

#include "object/value.h"

void fitViewToScreen(const Value& layout);
