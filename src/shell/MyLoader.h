// Loads one picture, text or file and gives it to a callback; null when that fails.

#pragma once

#include "device/timers.h"
#include "object/bytes.h"

class MyLoader final : public Object {
public:
    static constexpr const char* TypePIC = "pic"; // An image
    static constexpr const char* TypeByte = "byte";
    static constexpr const char* TypePICByte = "bytePic"; // An image made of bytes that are there already
    static constexpr const char* TypeString = "str";

    // An address in the package, or a whole path. Without a type the ending tells it. A value that is set follows the
    // result. The loader lives until it has delivered.
    void construct(const Text& type, const Value& addressOrBytes, const Function& callback, const Value& value = {});
    void destroyF(); // Cancels the load.

    // One after another: an address each, or a list of address and type. The list is emptied; the results come in its
    // order.
    static void onLoadF(const Function& callback, const Ref<List>& addresses);

private:
    void deliver(const Value& result);

    Function m_callback;
    Value m_value;
    Timer m_later;
};

template <>
Class& classOf<MyLoader>();
