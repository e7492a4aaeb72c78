#include "script/parser/ScriptError.h"

REFLECT_AS(ScriptError, "Error", Object, message);
