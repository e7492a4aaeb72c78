#include "script/parser/ValueStack.h"

#include "object/stack.h"

namespace {

constexpr std::size_t size = 1 << 18;
alignas(Value) std::byte memory[size * sizeof(Value)]; // The system gives the pages that are used.

} // namespace

Value* ValueStack::s_top = reinterpret_cast<Value*>(memory);
Value* const ValueStack::s_end = reinterpret_cast<Value*>(memory) + size;

void ValueStack::fail() { throw StackError("too many variables of calls within each other"); }
