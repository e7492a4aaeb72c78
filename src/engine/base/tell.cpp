#include "engine/base/tell.h"

#include "shell/warn.h"

void tell(const Function& listener, Arguments arguments)
{
    try {
        if (listener)
            listener.call(arguments);
    } catch (const std::runtime_error& error) {
        warn({ error.what() });
    }
}
