#include "ui/Tools/MyAscriptClass.h"

#include "assets/VertionVo.h"
#include "device/crypto.h"
#include "object/console.h"
#include "script/parser/Script.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(MyAscriptClass, Object, runFunction, getFunReturn, hasFunction, runStaticFun, getStaticValue, setStaticValue,
    getObjByClass, getClass, onCreatValByClass, classType, Dic_Value);

// What was signed: all before the last line, which holds the signature behind "//".
static void verify(const Text& source)
{
    const std::string_view all = source.view().substr(0, source.view().find_last_not_of("\r\n ") + 1);
    const std::size_t cut = all.rfind('\n') + 1; // 0 without a line break.
    const std::string_view last = all.substr(cut);
    const std::optional<std::string> signature
        = last.starts_with("//") ? Crypto::fromBase64(last.substr(last.find_first_not_of("/ "))) : std::nullopt;
    if (!signature || !VertionVo::isFromPublisher(source.view().substr(0, cut), *signature))
        throw Error("the script is not signed by the publisher");
}

void MyAscriptClass::construct(const Text& className, const Text& source, Arguments values)
{
    const Ref<List> given = list();
    for (const Value& value : values)
        given->add(value);
    if (VertionVo::getInstance()->getVertion(className) > 0) { // The class was verified when it was stored.
        m_instance = VertionVo::onNewASCriptClass(className, {}).as<DY>();
        if (!m_instance)
            throw Error("the stored class " + className.string() + " can't be read");
        Value(m_instance).call("init", { source, given });
    } else {
        verify(source);
        Script::LoadFromString(source);
        m_instance = Script::New(className);
        Value(m_instance).call("init", { given });
    }
    Value(m_instance).set("MAC", Ref(this));
}

void MyAscriptClass::destroyF()
{
    const Ref<MyAscriptClass> kept = this;
    if (const Ref<DY> instance = std::exchange(m_instance, nullptr))
        Value(instance).call("destroyF", {});
    destroy(Dic_Value);
    retire();
}

Value MyAscriptClass::runFunction(const Text& name, Arguments values)
{
    const Ref<List> given = list();
    for (const Value& value : values)
        given->add(value);
    return m_instance ? Value(m_instance).call("runFunction", { name, given }) : Value();
}

Value MyAscriptClass::getFunReturn(const Text& funName) const
{
    return Value(m_instance)["Dic_returnType"][Value(funName)];
}

Value MyAscriptClass::getClass(const Text& className) { return Class::named(className); }

Value MyAscriptClass::runStaticFun(const Text& className, const Text& funName, Arguments values)
{
    return values.size() <= 3 ? getClass(className).call(funName, values) : Value();
}

Value MyAscriptClass::getStaticValue(const Text& className, const Text& name)
{
    return getClass(className)[Value(name)];
}

void MyAscriptClass::setStaticValue(const Text& className, const Text& name, const Value& value)
{
    getClass(className).set(name, value);
}

Value MyAscriptClass::getObjByClass(const Text& className, Arguments values)
{
    const Class* known = Class::named(className);
    return known && values.size() <= 5 ? Value(known->create(values)) : Value();
}

void MyAscriptClass::onCreatValByClass(const Text& valName, const Text& className, Arguments values)
{
    Console::write(valName + " " + className);
    Dic_Value->set(valName, getObjByClass(className, values));
}
