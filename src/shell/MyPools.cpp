#include "shell/MyPools.h"

#include "object/statics.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(MyPools, Object, getInstance, registF, hasPool, hasRoom, getFromPool, returnToPool, removeF, Dic, Dic_Max);

Ref<MyPools> MyPools::instance;
static const Statics statics(Lifetime::Restart, MyPools::instance);

Ref<MyPools> MyPools::getInstance()
{
    if (!instance)
        instance = make<MyPools>();
    return instance;
}

void MyPools::registF(const Text& name, int most)
{
    removeF(name);
    Dic->set(name, list());
    Dic_Max->set(name, most);
}

Value MyPools::getFromPool(const Text& name)
{
    auto* items = Dic->get(name).as<List>();
    return items && items->length() > 0 ? items->shift() : nullptr;
}

bool MyPools::hasRoom(const Text& name) const
{
    const auto* items = Dic->get(name).as<List>();
    return items && items->length() < Dic_Max->get(name).integer();
}

void MyPools::returnToPool(const Text& name, const Value& item)
{
    if (const auto* items = Dic->get(name).as<List>(); items && items->indexOf(item) >= 0)
        return; // An item given back twice must not have two users later.
    if (hasRoom(name))
        Dic->get(name).as<List>()->add(item);
    else
        Tool_ObjUtils::destroyF_One(item);
}

void MyPools::removeF(const Text& name)
{
    Tool_ObjUtils::destroyF_One(Tool_ObjUtils::onGetValueFromObjAndDelete(Dic, name));
    Dic_Max->remove(name);
}

void MyPools::destroyF()
{
    instance = nullptr;
    destroy(Dic, Dic_Max);
    retire();
}
