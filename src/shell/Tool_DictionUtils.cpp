#include "shell/Tool_DictionUtils.h"

#include "object/stack.h"
#include "shell/NameOrder.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(Tool_DictionUtils, Object, 生成Dic_FromObj, copyDic, copyDic_simple, isEqual, getKey排序);

Ref<Map> Tool_DictionUtils::生成Dic_FromObj(const Ref<Map>& record)
{
    const Ref<Map> result = dictionary();
    if (!record)
        return result;
    checkStack();
    for (const auto& [key, value] : *record) {
        const Ref<Map> inner = value.as<Map>();
        result->set(key, inner && !inner->isDictionary() ? Value(生成Dic_FromObj(inner)) : value);
    }
    return result;
}

Ref<Map> Tool_DictionUtils::copyDic(const Ref<Map>& map)
{
    if (!map)
        return nullptr;
    const Ref<Map> copy = dictionary();
    for (const auto& [key, value] : *map)
        copy->set(Tool_ObjUtils::CopyF(key), Tool_ObjUtils::CopyF(value));
    return copy;
}

Ref<Map> Tool_DictionUtils::copyDic_simple(const Ref<Map>& map)
{
    if (!map)
        return nullptr;
    const Ref<Map> copy = dictionary();
    for (const auto& [key, value] : *map)
        copy->set(key, Tool_ObjUtils::CopyF(value, true));
    return copy;
}

bool Tool_DictionUtils::isEqual(const Ref<Map>& a, const Ref<Map>& b)
{
    if (!a || !b || a->size() != b->size())
        return false;
    for (const auto& [key, value] : *a)
        if (!b->has(key) || !Tool_ObjUtils::isEqual(value, b->get(key)))
            return false;
    return true;
}

Ref<List> Tool_DictionUtils::getKey排序(const Ref<Map>& map)
{
    const Ref<List> keys = map->keys();
    sortByName(*keys);
    return keys;
}
