#include "net/Introduction.h"

#include "device/device.h"
#include "net/Net_SocketCMD.h"
#include "object/console.h"
#include "object/json.h"
#include "object/random.h"
#include "shell/Config.h"
#include "shell/MyLocalStorage.h"
#include "shell/warn.h"

Text Introduction::version() { return Value(Config::VerMain).toText() + "." + Value(Config::VerSecond).toText(); }

void Introduction::write(Net_SocketCMD& request)
{
    request.writeValue_Dic("平台", Config::MainDevice);
    request.writeValue_Dic("渠道", Config::Platform);
    request.writeValue_Dic("版本", version());
    const Value device = Config::DeviceInfos;
    if (device.as<Map>() && !device.has("stage3d"))
        device.set("stage3d", "enhanced"); // Every device with OpenGL ES 3 is one.
    if (!device.isAbsent())
        request.writeValue_Dic("设备信息", device);
}

static void readPhone()
{
    const Value phone = Config::PF["MANE"]["EC"];
    const Text info = phone.isAbsent() ? Text() : phone.call("call", { "MyFun", "获得手机信息", nullptr }).text();
    if (info.startsWith("dict"))
        Config::DeviceInfos = info;
    else if (info.startsWith("{"))
        try {
            Config::DeviceInfos = parseJson(info);
        } catch (const std::exception& error) {
            warn({ std::string("解析设备信息json失败：") + error.what() });
        }
}

void Introduction::readDevice()
{
    if (Config::MainDevice == "AND") {
        readPhone();
        return Config::Log({ Config::DeviceInfos });
    }
    if (Config::MainDevice != "IOS")
        return;
    constexpr const char* item = "设备信息";
    try {
        Device::current().secret(item); // Throws if it can't be read now: no new number may take its place.
        Config::DeviceInfos = MyLocalStorage::getF(item);
        if (Config::DeviceInfos.isAbsent()) {
            constexpr std::string_view letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";
            std::string number = "IOS:";
            for (int place = 0; place < 16; ++place) {
                if (place > 0 && place % 4 == 0)
                    number += '-';
                number += letters[Random::below(static_cast<int>(letters.size()))];
            }
            Config::DeviceInfos = record({ { "设备号", number }, { "os", Config::OS } });
            MyLocalStorage::setF(item, Config::DeviceInfos);
        }
        Console::write("生成或保存的设备号：" + Config::DeviceInfos["设备号"].toText());
    } catch (const std::exception& error) {
        warn({ std::string("读取缓存设备信息报错：") + error.what() });
    }
}
