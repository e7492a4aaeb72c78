#include "shell/Tool_ArrayUtils.h"

#include "object/random.h"
#include "shell/MyPools.h"
#include "shell/NameOrder.h"
#include "shell/Tool_ObjUtils.h"

#include <unordered_set>

REFLECT(Tool_ArrayUtils, Object, copyArr, isEqual, onRemoveLoopNumber, onRadomSort, onNumber_SmallToBig,
    onNumber_BigToSmall, onSerchAndRemove, on按名字排序, getNewArrayFromPool, returnArrayToPool);

Ref<List> Tool_ArrayUtils::copyArr(const Ref<List>& items)
{
    if (!items)
        return nullptr;
    const Ref<List> copy = list();
    for (const Value& item : *items)
        copy->add(Tool_ObjUtils::CopyF(item));
    return copy;
}

bool Tool_ArrayUtils::isEqual(const Ref<List>& a, const Ref<List>& b)
{
    if (!a || !b)
        return !a && !b;
    return std::ranges::equal(a->items, b->items, Tool_ObjUtils::isEqual);
}

void Tool_ArrayUtils::onRemoveLoopNumber(const Ref<List>& items)
{
    std::unordered_set<double> seen;
    std::erase_if(
        items->items, [&](const Value& item) { return item.isNumber() && !seen.insert(item.number()).second; });
}

void Tool_ArrayUtils::onRadomSort(const Ref<List>& items)
{
    std::vector<Value> rest = std::exchange(items->items, {});
    while (!rest.empty()) {
        const int index = Random::below(static_cast<int>(rest.size()));
        items->add(rest[index]);
        rest.erase(rest.begin() + index);
    }
}

bool Tool_ArrayUtils::onSerchAndRemove(const Ref<List>& items, const Value& value)
{
    return items && items->remove(value);
}

Ref<List> Tool_ArrayUtils::on按名字排序(const Ref<List>& names)
{
    sortByName(*names);
    return names;
}

Ref<List> Tool_ArrayUtils::getNewArrayFromPool(Arguments items)
{
    const Ref<List> pooled = MyPools::instance ? MyPools::instance->getFromPool("Array").as<List>() : nullptr;
    const Ref<List> result = pooled ? pooled : list();
    result->push(items);
    return result;
}

void Tool_ArrayUtils::returnArrayToPool(const Ref<List>& items)
{
    if (!items || !MyPools::instance || !MyPools::instance->hasPool("Array"))
        return;
    items->items.clear();
    if (!MyPools::instance->hasRoom("Array"))
        return;
    const Ref<List> pooled = list(); // The old list may still be held elsewhere, and only gives its memory.
    pooled->items.swap(items->items);
    MyPools::instance->returnToPool("Array", pooled);
}
