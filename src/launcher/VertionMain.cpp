#include "launcher/VertionMain.h"

#include "device/device.h"
#include "object/console.h"
#include "object/serial.h"

REFLECT(VertionMain, Object, Dic_Ver);

static std::string path() { return Device::current().files().storage() + "/VerControl.data"; }

void VertionMain::construct()
{
    try {
        if (const std::optional<std::string> bytes = Device::current().files().read(path()))
            Dic_Ver = deserialize(*bytes).as<Map>();
    } catch (const Error& error) {
        Console::write(error.what());
    }
}

double VertionMain::main() const { return Dic_Ver && Dic_Ver->has("Main") ? Dic_Ver->get("Main").number() : 0; }

void VertionMain::forgetMain()
{
    if (!Dic_Ver || !Dic_Ver->remove("Main"))
        return;
    try {
        Device::current().files().write(path(), serialize(Dic_Ver));
    } catch (const FileError& error) { // The next start tries it again.
        Console::write(error.what());
    }
}
