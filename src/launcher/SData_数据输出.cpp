#include "launcher/SData_数据输出.h"

#include "object/console.h"
#include "wire/text_record.h"

REFLECT(SData_数据输出, Object, addObject, toObject, Str输出, KeyAlwaysString);

Text SData_数据输出::addObject(const Value& value) { return Str输出 = writeTextRecord(value, KeyAlwaysString); }

Value SData_数据输出::toObject(const Text& text) const
{
    const Value found = readTextRecord(text, false, TrueIf::NotZero);
    if (!found.isAbsent() || text == "null")
        return found;
    Console::write("数据输出类：str0=" + text + "，无法读取");
    return nullptr;
}
