#include "engine/server/records.h"

Value lastWith(const Ref<List>& records, const char* key, const Value& value)
{
    for (int index = records && !value.isAbsent() ? records->length() : 0; index-- > 0;)
        if (records->at(index)[key].looselyEquals(value))
            return records->at(index);
    return nullptr;
}
