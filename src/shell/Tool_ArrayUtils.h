// Operations on lists.

#pragma once

#include "object/class.h"

class Tool_ArrayUtils final : public Object {
public:
    static Ref<List> copyArr(const Ref<List>&); // A deep copy.
    static bool isEqual(const Ref<List>&, const Ref<List>&);
    static void onRemoveLoopNumber(const Ref<List>&); // Removes numbers that stood before; the rest stays.
    static void onRadomSort(const Ref<List>&);
    static int onNumber_SmallToBig(double a, double b) { return a < b ? -1 : 1; } // Orders for List::sort.
    static int onNumber_BigToSmall(double a, double b) { return a > b ? -1 : 1; }
    static bool onSerchAndRemove(const Ref<List>&, const Value&);
    static Ref<List> on按名字排序(const Ref<List>& names); // Chinese names by their sound; changes the list.
    static Ref<List> getNewArrayFromPool(Arguments items = {});
    static void returnArrayToPool(const Ref<List>&);
};

template <>
Class& classOf<Tool_ArrayUtils>();
