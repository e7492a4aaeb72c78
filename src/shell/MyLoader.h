// Loads one picture, text or file of the package and gives it to a callback; null when that fails.

#pragma once

#include "object/bytes.h"

class MyLoader final : public Object {
public:
    static constexpr const char* TypePIC = "pic";
    static constexpr const char* TypeByte = "byte";
    static constexpr const char* TypePICByte = "bytePic";
    static constexpr const char* TypeString = "str";

    // Without a type, the ending of the address tells it. A value that is set follows the result.
    void construct(const Text& type, const Value& addressOrBytes, const Function& callback, const Value& value = {});
    void destroyF(); // Cancels the load.

    // One after another. The list is emptied; the results come in its order.
    static void onLoadF(const Function& callback, const Ref<List>& addresses);

private:
    void finish(const Value& result);

    Function m_callback;
    Value m_value;
    Ref<MyLoader> m_self; // It lives until it has delivered.
};
