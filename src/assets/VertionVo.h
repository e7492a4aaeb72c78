// Which resources the server has replaced, and their replacements in the storage directory.

#pragma once

#include "object/class.h"

class VertionVo : public Object {
public:
    static inline Ref<VertionVo> instance;
    static Ref<VertionVo> getInstance();

    // The replacement of a table, by the table itself or by its name; null when there is none.
    static Value getData(const Value& table);
    // A script object in place of one of the class, which is given itself or by name; null when there is none.
    static Value onNewASCriptClass(const Value& type, Arguments);

    double getVertion(const Text& name) const; // 0 for what was never replaced.
    Value getDataSource(const Text& name);     // The stored table, whatever its version. Throws when its file is gone.
    void changeVertion(const Text& name, double version);
};

template <>
Class& classOf<VertionVo>();
