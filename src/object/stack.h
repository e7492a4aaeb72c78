// Endless recursion, through scripts or in data, ends in an error instead of a crash.

#pragma once

#include "object/object.h"

struct StackError : Error {
    using Error::Error;
};

namespace stack {

inline thread_local std::uintptr_t lowest = ~std::uintptr_t(); // Found at the first check.
void checkAgain();

} // namespace stack

// Throws when three quarters of this thread's stack are used: the rest is for whatever is called next.
inline void checkStack()
{
    if (reinterpret_cast<std::uintptr_t>(__builtin_frame_address(0)) < stack::lowest)
        stack::checkAgain();
}
