// Operations on dictionaries.

#pragma once

#include "object/class.h"

class Tool_DictionUtils final : public Object {
public:
    static Ref<Map> 生成Dic_FromObj(const Ref<Map>& record); // Records inside become dictionaries too.
    static Ref<Map> copyDic(const Ref<Map>&); // A deep copy.
    static Ref<Map> copyDic_simple(const Ref<Map>&);
    static bool isEqual(const Ref<Map>&, const Ref<Map>&);
    static Ref<List> getKey排序(const Ref<Map>&); // The keys in the order of names.
};

template <>
Class& classOf<Tool_DictionUtils>();
