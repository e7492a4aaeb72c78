#include "shell/Storage.h"

#include "device/device.h"
#include "object/serial.h"
#include "shell/warn.h"

std::string Storage::pathOf(std::string_view name)
{
    const std::optional<std::string> path = Files::inside(Device::current().files().storage(), name);
    if (!path)
        throw Error("no place in the storage directory: " + std::string(name));
    return *path;
}

Value Storage::readIfThere(std::string_view name)
{
    Files& files = Device::current().files();
    const std::string path = pathOf(name);
    const std::optional<std::string> bytes = files.readIfThere(path);
    if (!bytes)
        return {};
    try {
        return deserialize(*bytes);
    } catch (const Error&) {
        warn({ "damaged and put aside: " + path });
    }
    try {
        files.move(path, path + ".damaged");
    } catch (const FileError& error) {
        warn({ error.what() });
    }
    return {};
}

Value Storage::read(std::string_view name)
{
    try {
        return readIfThere(name);
    } catch (const FileError& error) {
        warn({ error.what() });
        return {};
    }
}

void Storage::write(std::string_view name, const Value& value)
{
    Device::current().files().write(pathOf(name), serialize(value));
}
