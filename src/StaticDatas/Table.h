// The pattern of all tables: one instance, made when it is first asked for, whose public data the server may replace
// at any time. A table says where its data come from at first and what it offers besides:
//
//     struct SData_Faces final : Table<SData_Faces> {
//         Value Dic = data();
//     };
//
// Readers take `SData_Faces::getInstance()->Dic[811]["高"]` when they need it: what is not there reads as nothing.
// Where a row ought to be there, `SData_Faces::entry(811)` leaves a line in the log as well.

#pragma once

#include "object/class.h"
#include "object/statics.h"

namespace tables {

enum class Replacement : bool { Current, OfAnyVersion }; // Current: not older than the program.

Value stored(std::string_view table, Replacement); // What an update left for the table, else null.
Value builtIn(std::string_view table);
void reportMissing(std::string_view table, const Value& key); // Once for each key.

// The server calls some tables otherwise than the classes, and may replace nothing else.
void replace(const Text& serverName, const Value& data);

// Rows come from outside too: the class that one names must be of the given kind, which is also taken without a name.
Ref<Object> create(const Value& type, const char* kind, Arguments);

} // namespace tables

template <class T>
class Table : public Object {
public:
    static Ref<T> getInstance()
    {
        static_cast<void>(&statics); // A mention is what makes it exist.
        if (!instance)
            instance = make<T>();
        return instance;
    }

    static Value entry(const Value& key)
    {
        const Value found = getInstance()->Dic[key];
        if (found.isAbsent())
            tables::reportMissing(classOf<T>().name, key);
        return found;
    }

protected:
    using Replacement = tables::Replacement;

    static Value stored(Replacement kind = Replacement::Current) { return tables::stored(classOf<T>().name, kind); }
    static Value builtIn() { return tables::builtIn(classOf<T>().name); }
    static Value data(Replacement kind = Replacement::Current)
    {
        const Value replacement = stored(kind);
        return replacement.isAbsent() ? builtIn() : replacement;
    }

private:
    static inline Ref<T> instance;
    static inline const Statics statics{ Lifetime::Run, instance };
};
