#include "shell/MyLocalStorage.h"

#include "object/serial.h"
#include "shell/Config.h"
#include "shell/LSOManager.h"
#include "shell/warn.h"

REFLECT(MyLocalStorage, Object, getF, setF);

Value MyLocalStorage::getF(const Text& name)
{
    if (Config::MainDevice != "IOS")
        return LSOManager::get(name);
    const Ref<Bytes> bytes = LSOManager::getItem_Encrypted(name);
    if (!bytes || bytes->data.empty())
        return nullptr;
    try {
        return deserialize(bytes->data);
    } catch (const Error&) {
        warn({ "damaged and put aside: " + name.string() });
        LSOManager::setItem_Encrypted(name + ".damaged", bytes);
        return nullptr;
    }
}

void MyLocalStorage::setF(const Text& name, const Value& value)
{
    if (Config::MainDevice == "IOS")
        LSOManager::setItem_Encrypted(name, make<Bytes>(serialize(value)));
    else
        LSOManager::put(name, value);
}
