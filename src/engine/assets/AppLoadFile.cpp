#include "engine/assets/AppLoadFile.h"

#include "device/device.h"
#include "engine/base/Util.h"
#include "engine/base/tell.h"
#include "object/console.h"

#include <cmath>

REFLECT(AppLoadFile, Object, getFileByteArray, getFileByteArraySync, cancelSyncLoad);

static int cancelled = 0; // Whatever began before the last time is lost.

void AppLoadFile::install()
{
    const Files& files = Device::current().files();
    Util::applicationDirectoryPath = files.package();
    Util::tmpDirectoryPath = files.storage();
    Util::getFileByteArray = bind<AppLoadFile, &AppLoadFile::getFileByteArray>();
    Util::getFileByteArraySync = bind<AppLoadFile, &AppLoadFile::getFileByteArraySync>();
    Util::cancelSyncLoad = bind<AppLoadFile, &AppLoadFile::cancelSyncLoad>();
}

Ref<Bytes> AppLoadFile::getFileByteArray(const Text& path)
{
    const double start = Device::stopwatch();
    std::optional<std::string> bytes = Device::current().files().read(path.string());
    if (!bytes)
        return nullptr;
    Console::write("读取本地文件时间:" + Value(std::round(Device::stopwatch() - start)).toText());
    return make<Bytes>(std::move(*bytes));
}

bool AppLoadFile::getFileByteArraySync(const Text& path, const Function& callback, const Ref<List>& values)
{
    Files& files = Device::current().files();
    if (!files.exists(path.string()))
        return false;
    files.readLater(path.string(), [=, round = cancelled](std::optional<std::string> bytes) {
        if (round != cancelled)
            return;
        std::vector<Value> given{ bytes ? Value(make<Bytes>(std::move(*bytes))) : Value(nullptr) };
        if (values)
            given.insert(given.end(), values->items.begin(), values->items.end());
        tell(callback, std::span<const Value>(given));
    });
    return true;
}

void AppLoadFile::cancelSyncLoad() { ++cancelled; }
