#include "shell/warn.h"

#include "object/console.h"
#include "shell/Config.h"
#include "shell/LogLine.h"

void warn(Arguments pieces)
{
    Config::Log(pieces);
    Console::onWarning(Text(LogLine(pieces)).view());
}
