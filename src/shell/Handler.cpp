#include "shell/Handler.h"

REFLECT(Handler, Object, create, run, runWith, caller, method, args, once);

Function Handler::create(const Value&, const Function& method, const Ref<List>&, bool) { return method; }

void Handler::construct(const Value& caller, const Function& method, const Ref<List>& args, bool once)
{
    this->caller = caller;
    this->method = method;
    this->args = args;
    this->once = once;
}

Value Handler::run() { return runWith({}); }

Value Handler::runWith(const Value& value)
{
    std::vector<Value> given = args ? args->items : std::vector<Value>();
    if (const List* values = value.as<List>())
        given.insert(given.end(), values->items.begin(), values->items.end());
    else if (!value.isAbsent())
        given.push_back(value);
    const Value result = method ? method.call({ given.data(), given.size() }) : Value();
    if (once) {
        caller = nullptr;
        method = nullptr;
        args = nullptr;
    }
    return result;
}
