// Runs a script class that the server sent, and gives it a bridge to the program's classes by their names.

#pragma once

#include "script/parser/DY.h"

class MyAscriptClass final : public Object {
public:
    // The source ends in a comment line with the publisher's signature over all before it, in Base64; without a valid
    // one this throws and nothing runs. A class that an update has stored is taken in its place. The class's `init`
    // gets the list of values, after the source when the class came from the store.
    void construct(const Text& className, const Text& source, Arguments values);
    void destroyF();

    Value runFunction(const Text& name, Arguments values);
    Value getFunReturn(const Text& funName) const;
    bool hasFunction(const Text& name) const { return !getFunReturn(name).isAbsent(); }

    static Value runStaticFun(const Text& className, const Text& funName, Arguments values); // `values`: at most 3.
    static Value getStaticValue(const Text& className, const Text& name);
    static void setStaticValue(const Text& className, const Text& name, const Value& value);
    static Value getObjByClass(const Text& className, Arguments values); // `values`: five at most.
    static Value getClass(const Text& className);
    void onCreatValByClass(const Text& valName, const Text& className, Arguments values); // Fills Dic_Value.

    static constexpr const char* classType = "ascript";
    Ref<Map> Dic_Value = dictionary();

private:
    Ref<DY> m_instance;
};

template <>
Class& classOf<MyAscriptClass>();
