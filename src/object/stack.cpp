#include "object/stack.h"

#include <pthread.h>

namespace {

std::uintptr_t findLowest()
{
    void* end = nullptr;
    std::size_t size = 0;
#ifdef __APPLE__
    size = pthread_get_stacksize_np(pthread_self());
    end = static_cast<char*>(pthread_get_stackaddr_np(pthread_self())) - size;
#else
    pthread_attr_t attributes;
    if (pthread_getattr_np(pthread_self(), &attributes) == 0) {
        pthread_attr_getstack(&attributes, &end, &size);
        pthread_attr_destroy(&attributes);
    }
#endif
    return reinterpret_cast<std::uintptr_t>(end) + size / 4;
}

} // namespace

void stack::checkAgain()
{
    if (lowest == ~std::uintptr_t()) {
        lowest = findLowest();
        checkStack();
        return;
    }
    throw StackError("too many calls within each other");
}
