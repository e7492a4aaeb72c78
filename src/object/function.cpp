#include "object/class.h"

REFLECT(Closure, Object);

bool Function::operator==(const Function& other) const
{
    return m_receiver == other.m_receiver
        && (m_method == other.m_method || (m_method && other.m_method && m_method->name == other.m_method->name));
}

Value Function::call(Arguments arguments) const
{
    if (!m_method)
        throw Error("a function that is not set was called");
    const Ref<Object> receiver = m_receiver; // The call may release whoever holds this function.
    if (receiver && receiver->isRetired())
        return {};
    return m_method->call(*m_method, m_method->isStatic ? nullptr : receiver.get(), arguments);
}

Function Closure::of(std::function<Value(Arguments)> body, int parameters, bool isVariadic, Object* owner)
{
    const Ref<Closure> closure = make<Closure>();
    closure->m_body = std::move(body);
    closure->m_owner = owner;
    closure->m_member = { .name = "closure",
        .call = [](const Member&, Object* object, Arguments arguments) -> Value {
            const auto* closure = static_cast<Closure*>(object);
            return closure->m_owner && closure->m_owner->isRetired() ? Value() : closure->m_body(arguments);
        },
        .parameters = parameters,
        .isVariadic = isVariadic };
    return { closure.get(), closure->m_member };
}
