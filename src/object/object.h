// Objects, counted by reference on the one thread of the game.

#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>

class Arguments;
class Class;
class Key;
class List;
template <class T>
class Ref;
class Text;
class Value;

// What a script can catch and the handler of uncaught errors shows.
struct Error : std::runtime_error {
    using std::runtime_error::runtime_error;
};

[[noreturn]] void throwNull();

template <class T>
Class& classOf(); // A class without a REFLECT line does not link.

class Object {
public:
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    Class& objectClass() const { return *m_class; }

    // Callbacks no longer reach a retired object; direct calls and reads still do.
    void retire() { m_isRetired = true; }
    bool isRetired() const { return m_isRetired; }

    // Members beyond the registered ones: entries of a map, items of a list, what a script class declares.
    virtual bool hasOther(const Key&) const;
    virtual Value getOther(const Key&) const;
    virtual void setOther(const Key&, const Value&);
    virtual Value callOther(const Key&, Arguments);
    virtual Ref<List> keys() const; // What a loop over the object's names visits.
    virtual Text toText() const;
    // What typed code gets that asks for another class: a script object gives the one that it extends.
    virtual Object* extended() const { return nullptr; }

protected:
    Object() = default;
    virtual ~Object();
    static void operator delete(void* object) { ::operator delete(object); }
    static void operator delete(void*, void*) { }

private:
    friend Class;
    template <class T>
    friend class Ref;
    friend class String;
    friend class Value;

    static void* operator new(std::size_t size) { return ::operator new(size); }
    static void* operator new(std::size_t, void* place) { return place; }
    void enter(Class&);
    void retain() { ++m_references; }
    void release()
    {
        if (--m_references == 0)
            delete this;
    }

    Class* m_class = nullptr;
    std::uint32_t m_references = 1; // The maker's: a constructor may hand out `this`.
    bool m_isRetired = false;
};

template <class T>
class Ref {
public:
    using Element = T;

    Ref() = default;
    Ref(std::nullptr_t) { }
    Ref(T* object) : m_object(object)
    {
        if (m_object)
            base()->retain();
    }
    Ref(const Ref& other) : Ref(other.m_object) { }
    Ref(Ref&& other) noexcept : m_object(std::exchange(other.m_object, nullptr)) { }
    template <class Other>
        requires(std::convertible_to<Other*, T*>)
    Ref(const Ref<Other>& other) : Ref(other.get()) { }
    ~Ref()
    {
        if (m_object)
            base()->release();
    }
    Ref& operator=(Ref other) noexcept
    {
        std::swap(m_object, other.m_object);
        return *this;
    }

    // Takes over the one reference that a new object starts with.
    static Ref adopt(T* object)
    {
        Ref result;
        result.m_object = object;
        return result;
    }
    static Ref allocate()
    {
        Ref result = adopt(new T);
        result.base()->enter(classOf<T>());
        return result;
    }

    T* get() const { return m_object; }
    T& operator*() const { return *operator->(); }
    T* operator->() const
    {
        if (!m_object)
            throwNull();
        return m_object;
    }
    explicit operator bool() const { return m_object; }
    bool operator==(const Ref&) const = default;
    bool operator==(const T* object) const { return m_object == object; }

private:
    Object* base() const { return m_object; }

    T* m_object = nullptr;
};

// `construct` is the constructor: the object is whole by then, and its virtual methods are in force.
template <class T, class... Given>
Ref<T> make(Given&&... given)
{
    Ref<T> object = Ref<T>::allocate();
    if constexpr (requires { object->construct(std::forward<Given>(given)...); })
        object->construct(std::forward<Given>(given)...);
    else
        static_assert(sizeof...(Given) == 0, "construct() does not take these arguments");
    return object;
}
