/*
 * Carries calls to the device as lists of texts, and brings what the device tells to FunEvent as a
 * record. The handler holds a bare pointer, so the destructor removes it if the device still
 * exists.
 */
#include "launcher/MyANE.h"

#include "device/device.h"

REFLECT(NativeContext, Object, call);
REFLECT(MyANE, Object, EC, FunEvent);

Value NativeContext::call(Arguments given) const
{
    std::vector<std::string> words;
    // Absent arguments are left out, so an operation without one arrives as two words.
    for (const Value& word : given)
        if (!word.isAbsent())
            words.push_back(word.toText().string());
    const std::optional<std::string> answer = Device::current().callNative(words);
    return answer ? Value(*answer) : Value(nullptr);
}

void MyANE::construct()
{
    Device::current().onNative = [this](const std::string& code, const std::string& level) {
        if (const Function listener = FunEvent)
            listener(record({ { "code", code }, { "level", level } }));
    };
}

MyANE::~MyANE()
{
    if (Device::exists())
        Device::current().onNative = nullptr;
}
