// Inputs that are stored values, or JSON. Most changes put something else into one place of the value; the others
// change its bytes, as in any input.

#pragma once

#include "object/class.h"
#include "object/json.h"
#include "object/serial.h"

#include <cstring>
#include <random>

extern "C" std::size_t LLVMFuzzerMutate(unsigned char* data, std::size_t size, std::size_t most);

inline Value valueOf(const unsigned char* data, std::size_t size)
{
    const std::string_view input(reinterpret_cast<const char*>(data), size);
    return input.starts_with('{') ? parseJson(input) : deserialize(input);
}

// A value that holds itself is never freed.
extern "C" const char* __asan_default_options() { return "detect_leaks=0"; }

inline Value anythingElse(std::mt19937& random)
{
    const Value values[]
        = { nullptr, undefined, true, "", "root", "0", 0, -1, 1, 2.5, 3, 1e5, 1e9, -1e300, 1e300, 0.0 / 0.0, list(),
              record(), list({ list(), 1 }), list({ 0, 0, 1, 1 }), record({ { "x", 1 }, { "libName", "root" } }) };
    return values[random() % std::size(values)];
}

inline void damage(const Value& whole, std::mt19937& random)
{
    Value at = whole, taken;
    for (int depth = 0; depth < 50; ++depth) {
        const Ref<List> keys = at.isObject() ? at.object()->keys() : nullptr;
        if (!keys || keys->length() == 0)
            return;
        const auto any = [&] { return keys->at(static_cast<int>(random() % static_cast<unsigned>(keys->length()))); };
        const Value key = any(), inner = at[key];
        if (random() % 5 == 0)
            taken = inner;
        if (inner.isObject() && random() % 5 != 0) {
            at = inner;
            continue;
        }
        if (auto* map = at.as<Map>(); map && random() % 5 == 0)
            map->remove(key);
        else if (inner.isNumber() && random() % 2 == 0)
            at.set(key, inner.number() + static_cast<int>(random() % 7) - 3);
        else if (random() % 4 == 0)
            at.set(key, deepCopy(taken.isUndefined() ? at[any()] : taken));
        else
            at.set(key, anythingElse(random));
        return;
    }
}

extern "C" std::size_t LLVMFuzzerCustomMutator(unsigned char* data, std::size_t size, std::size_t most, unsigned seed)
{
    std::mt19937 random(seed);
    if (random() % 8 != 0)
        try {
            const Value value = valueOf(data, size);
            damage(value, random);
            const std::string bytes = serialize(value);
            if (bytes.size() <= most) {
                std::memcpy(data, bytes.data(), bytes.size());
                return bytes.size();
            }
        } catch (const Error&) {
        }
    return LLVMFuzzerMutate(data, size, most);
}
