// Sets of kept objects, by name. What is taken out was put in first.

#pragma once

#include "object/class.h"

class MyPools final : public Object {
public:
    static Ref<MyPools> getInstance(); // The shared set.

    void registF(const Text& name, int most = 50); // Releases what an older pool of this name held.
    bool hasPool(const Text& name) const { return Dic->has(name); }
    bool hasRoom(const Text& name) const;
    Value getFromPool(const Text& name); // Null when there is none.
    void returnToPool(const Text& name, const Value& item); // Releases it when the pool is full or missing.
    void removeF(const Text& name);
    void destroyF();

    Ref<Map> Dic = record(); // Name to list
    Ref<Map> Dic_Max = record(); // Name to largest count
    static Ref<MyPools> instance;
};

template <>
Class& classOf<MyPools>();
