// Operators with two operands. Variables and constants, the most frequent ones, are read in place.

#pragma once

#include "script/parser/Expressions.h"

struct Anything {
    const Value operator()(Frame& frame) const { return term->evaluate(frame); }
    Term term;
};

struct InSlot {
    const Value& operator()(Frame& frame) const { return frame.slots[slot]; }
    int slot;
};

struct Fixed {
    const Value& operator()(Frame&) const { return value; }
    Value value;
};

template <class Operator, class Left, class Right>
class Operation final : public Expression {
public:
    Operation(Left left, Right right) : m_left(std::move(left)), m_right(std::move(right)) { }

    Value evaluate(Frame& frame) override
    {
        const Value& left = m_left(frame);
        const Value& right = m_right(frame);
        if constexpr (isTest)
            return Operator::test(left, right);
        else
            return Operator::apply(left, right);
    }

    bool test(Frame& frame) override
    {
        if constexpr (isTest) {
            const Value& left = m_left(frame);
            const Value& right = m_right(frame);
            return Operator::test(left, right);
        } else {
            return static_cast<bool>(evaluate(frame));
        }
    }

private:
    static constexpr bool isTest = requires(const Value& value) { Operator::test(value, value); };

    Left m_left;
    Right m_right;
};

template <class Operator, class Left>
Term operationOn(Left left, Term right)
{
    if (const auto* local = dynamic_cast<const Local*>(right.get()))
        return std::make_unique<Operation<Operator, Left, InSlot>>(std::move(left), InSlot{ local->slot });
    if (const auto* constant = dynamic_cast<const Constant*>(right.get()))
        return std::make_unique<Operation<Operator, Left, Fixed>>(std::move(left), Fixed{ constant->value });
    return std::make_unique<Operation<Operator, Left, Anything>>(std::move(left), Anything{ std::move(right) });
}

template <class Operator>
Term operation(Term left, Term right)
{
    // A right side that does more could change the variable after it was read.
    const bool isRightSimple = dynamic_cast<const Local*>(right.get()) || dynamic_cast<const Constant*>(right.get());
    if (const auto* local = dynamic_cast<const Local*>(left.get()); local && isRightSimple)
        return operationOn<Operator>(InSlot{ local->slot }, std::move(right));
    return operationOn<Operator>(Anything{ std::move(left) }, std::move(right));
}
