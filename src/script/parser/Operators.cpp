#include "script/parser/Operators.h"

#include "script/parser/DY.h"

namespace operators {

Value addOther(const Value& a, const Value& b)
{
    if (a.isText() || b.isText() || a.isObject() || b.isObject())
        return a.toText() + b.toText();
    return a.number() + b.number();
}

bool isLessOther(const Value& a, const Value& b, bool orEqual)
{
    if (a.isText() && b.isText()) {
        const int order = compareTexts(a.view(), b.view());
        return order < 0 || (orEqual && order == 0);
    }
    return orEqual ? a.number() <= b.number() : a.number() < b.number();
}

bool isInstance(const Value& value, const Value& type)
{
    if (const auto* native = type.as<Class>())
        return value.isA(*native);
    const auto* staticObject = type.as<DY>();
    if (!staticObject)
        throw Error(type.toText().string() + " is no class");
    for (const auto* object = value.as<DY>(); object; object = Value(object->base()).as<DY>())
        if (object->_rootnode()->name == staticObject->_rootnode()->name)
            return true;
    return false;
}

} // namespace operators
