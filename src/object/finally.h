// What must happen when a scope is left, also by an error.

#pragma once

#include <utility>

template <class Action>
class Finally {
public:
    explicit Finally(Action action) : m_action(std::move(action)) { }
    Finally(const Finally&) = delete;
    Finally& operator=(const Finally&) = delete;
    ~Finally() { m_action(); }

private:
    Action m_action;
};
