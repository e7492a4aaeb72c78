// What the client remembers on the device. The values are live: who changes one in place calls saveSO.

#pragma once

#include "object/bytes.h"

class LSOManager final : public Object {
public:
    static Value get(const Text& key); // Undefined when there is none.
    static Value put(const Text& key, const Value& value); // Gives the value before.
    static bool has(const Text& key);
    static bool del(const Text& key);
    static void saveSO();
    static bool isUnread(); // Whether there are values that can't be read now. They are not lost.

    // Passwords and other secrets lie here.
    static Ref<Bytes> getItem_Encrypted(const Text& key); // Null when there are none, or none can be read now.
    static void setItem_Encrypted(const Text& key, const Ref<Bytes>& bytes);

    static inline Text NAME; // The store's name; "LSOM" unless it is set before the first use.
};

template <>
Class& classOf<LSOManager>();
