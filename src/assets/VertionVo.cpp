#include "assets/VertionVo.h"

#include "device/device.h"
#include "object/serial.h"
#include "object/statics.h"
#include "script/parser/Script.h"
#include "shell/Config.h"
#include "shell/Console.h"
#include "shell/Storage.h"

REFLECT(VertionVo, Object, instance, getInstance, getData, onNewASCriptClass, Dic_Ver, getVertion, changeVertion,
    getDataSource, changeDataSource, get代码资源, change代码资源, on_Have_AS代码, getTXTSource, changeTXTSource,
    changeMP3资源);

static const Statics statics(Lifetime::Run, VertionVo::instance);
static constexpr const char* tableFile = "VerControl.data";

namespace {

Text bareName(const Value& type)
{
    if (const Class* known = type.as<Class>())
        return known->name;
    const std::string_view name = type.view();
    return name.substr(name.find_last_of(":.") + 1);
}

void store(const Text& file, const std::optional<std::string>& bytes)
{
    const std::string path = Storage::pathOf(file);
    if (bytes)
        Device::current().files().write(path, *bytes);
    else
        Device::current().files().remove(path);
}

std::optional<std::string> stored(const Text& file) { return Device::current().files().read(Storage::pathOf(file)); }

} // namespace

Ref<VertionVo> VertionVo::getInstance()
{
    if (!instance)
        instance = make<VertionVo>();
    return instance;
}

void VertionVo::construct()
{
    Dic_Ver = Storage::read(tableFile).as<Map>();
    if (Dic_Ver)
        return;
    Dic_Ver = record();
    try {
        save();
    } catch (const FileError& error) {
        Config::Log({ "VertionVo::initWriteF", Text("报错") + error.what() });
    }
}

void VertionVo::save() const { Storage::write(tableFile, Dic_Ver); }

double VertionVo::getVertion(const Text& name) const
{
    const Value& version = Dic_Ver->get(name);
    return version.isAbsent() ? 0 : version.number();
}

void VertionVo::changeVertion(const Text& name, double version)
{
    if (version == 0)
        Dic_Ver->remove(name);
    else
        Dic_Ver->set(name, version == -1 ? 99999 : version);
    save();
}

Value VertionVo::getData(const Value& table)
{
    const Text name = table.isObject() ? Text(table.object()->objectClass().name) : table.text();
    if (!instance || !name || instance->getVertion(name) < Config::VerMain)
        return nullptr;
    return instance->getDataSource(name);
}

Value VertionVo::getDataSource(const Text& name)
{
    const Value data = Storage::read(name.string() + "数据.data");
    if (!data.isAbsent())
        return data;
    if (Dic_Ver->has(name)) // So that the server sends it again; until then the built-in table serves.
        changeVertion(name, 0);
    return nullptr;
}

void VertionVo::changeDataSource(const Text& name, const Value& data)
{
    store(name + "数据.data", data.isAbsent() ? std::nullopt : std::optional(serialize(data)));
}

Text VertionVo::get代码资源(const Text& name) { return Storage::read(name.string() + ".nsc").text(); }

void VertionVo::change代码资源(const Text& name, const Text& source)
{
    store(name + ".nsc", source ? std::optional(serialize(source)) : std::nullopt);
}

bool VertionVo::on_Have_AS代码(const Text& className) const { return getVertion(bareName(className)) > 0; }

Text VertionVo::getTXTSource(const Text& name) const
{
    const std::optional<std::string> text = stored(name + ".txt");
    return text ? Text::fromOutside(*text) : Text();
}

void VertionVo::changeTXTSource(const Text& name, const Text& text)
{
    store(name + ".txt", text ? std::optional(text.string()) : std::nullopt);
}

std::shared_ptr<Sound> VertionVo::getMP3(const Text& name) const
{
    const std::optional<std::string> bytes = stored("mp3/" + name + ".mp3");
    try {
        return bytes ? Device::current().mixer().load(*bytes) : nullptr;
    } catch (const Error& error) {
        Console::write("mp3/" + name.string() + ".mp3: " + error.what());
        return nullptr;
    }
}

void VertionVo::changeMP3资源(const Text& name, const Ref<Bytes>& bytes)
{
    store("mp3/" + name + ".mp3", bytes ? std::optional(bytes->data) : std::nullopt);
}

Value VertionVo::onNewASCriptClass(const Value& type, Arguments arguments)
{
    const Text name = bareName(type);
    return instance && !name.isEmpty() && instance->loadScript(name) ? Value(Script::New(name, arguments)) : nullptr;
}

bool VertionVo::loadScript(const Text& name)
{
    if (m_scripts.contains(name.view()))
        return true;
    if (getVertion(name) <= 0)
        return false;
    const Text source = get代码资源(name);
    if (!source)
        return false;
    // A script object is no display object itself; the one that it extends is.
    const Text adapted = source.replaced("this.addChild", "super.addChild")
                             .replaced("this.removeChild", "super.removeChild")
                             .replaced("addChild(this);", "addChild(super);");
    Console::write(adapted);
    Script::LoadFromString(adapted);
    m_scripts.insert(name.string());
    return true;
}
