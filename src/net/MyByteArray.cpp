#include "net/MyByteArray.h"

#include "shell/warn.h"
#include "wire/tagged_values.h"

REFLECT(MyByteArray, Bytes, writeF, readF, CMD, Arr_val);

void MyByteArray::writeF(const Value& value)
{
    data.clear();
    if (const List* list = value.as<List>())
        for (const Value& item : list->items)
            appendTagged(data, item);
    else
        appendTagged(data, value);
}

void MyByteArray::readF(const Ref<Bytes>& payload)
{
    Arr_val = list();
    TaggedReader reader(payload->data, [this](int tag) {
        warn({ "Unkownd Type In MyByteArray's readF!CMD==" + std::to_string(CMD) + ",n==" + std::to_string(tag) });
    });
    while (!reader.isAtEnd())
        Arr_val->add(reader.next());
}
