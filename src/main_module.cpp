// What the main module offers to the launcher beside its classes.

#include "StaticDatas/SData_IP.h"
#include "assets/VertionVo.h"

// Not a member that scripts could reach: who may change the key may change the program.
extern "C" void prepareMainModule(const char* server, const char* publisherKey)
{
    SData_IP::useServer(server);
    VertionVo::publisherKey = publisherKey;
}
