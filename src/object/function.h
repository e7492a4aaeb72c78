// Callbacks: a method bound to its object, with an identity and a declared number of parameters.

#pragma once

#include "object/value.h"

#include <functional>

struct Member {
    std::string_view name;
    Value (*get)(Object*) = nullptr;
    void (*set)(Object*, const Value&) = nullptr;
    Value (*call)(const Member&, Object*, Arguments) = nullptr;
    int parameters = 0; // The number declared, optional ones included; 0 for a variable list.
    bool isVariadic = false;
    bool isStatic = false;
};

class Function;

// What becomes a function by itself, such as a lambda.
template <class T>
concept BecomesFunction
    = !std::convertible_to<T, const Value&> && !std::derived_from<std::remove_cvref_t<T>, Function> && requires
{
    &std::remove_cvref_t<T>::operator();
};

// Two mentions of one bound method are equal, wherever they were made.
class Function {
public:
    Function() = default;
    Function(std::nullptr_t) { }
    // The receiver of a static method is its class.
    Function(Object* receiver, const Member& method) : m_receiver(receiver), m_method(&method) { }
    // A lambda. It lives as long as the function; `whileAlive` binds one to an object.
    template <BecomesFunction Callable>
    Function(Callable&& callable);

    int parameters() const { return m_method ? m_method->parameters : 0; }
    bool isVariadic() const { return m_method && m_method->isVariadic; }
    Object* receiver() const { return m_receiver.get(); }
    std::string_view name() const { return m_method ? m_method->name : std::string_view(); }
    explicit operator bool() const { return m_method; }
    bool operator==(const Function&) const;

    // Does nothing when the receiver has retired; throws when the function is not set.
    Value call(Arguments) const;
    template <class... Given>
    Value operator()(Given&&... given) const
    {
        if constexpr (sizeof...(Given) == 0) {
            return call({});
        } else {
            const Value values[] = { Value(std::forward<Given>(given))... };
            return call({ values, sizeof...(Given) });
        }
    }

private:
    Ref<Object> m_receiver;
    const Member* m_method = nullptr;
};

// What a lambda becomes.
class Closure final : public Object {
public:
    static Function of(std::function<Value(Arguments)> body, int parameters, bool isVariadic, Object* owner = nullptr);

private:
    std::function<Value(Arguments)> m_body;
    Ref<Object> m_owner;
    Member m_member;
};
