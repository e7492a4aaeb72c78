#include "server/formation.h"

#include "server/command.h"

static const Command formation(107, [](Request& request) { Formation::set(request.player(), request["1"]); });
