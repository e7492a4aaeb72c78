/*
 * Has a Compiler fill a Program from a tree, lays out the slots for a call, and describes the
 * calls in progress for error messages.
 */
#include "script/parser/Program.h"

#include "script/parser/Compiler.h"

Program::Program(const GNode& node)
{
    Compiler compiler(*this);
    if (node.gtype == GNodeType::FunDecl)
        compiler.method(node);
    else
        compiler.topLevel(node);
}

Program::Program(const GenTree& tree) { Compiler(*this).fields(tree); }

Program::~Program() = default;

// With 2 parameters, 5 slots and 3 arguments, the first two are pushed again and 3 slots added, so
// the result points at the copies. With 1 argument, 4 slots are added and it stays where it lies.
Value* Program::place(const Value* given, int count) const
{
    if (count > parameters) { // What nobody named must not lie where the variables begin.
        for (int index = 0; index < parameters; ++index)
            ValueStack::push(given[index]);
        count = parameters;
    }
    ValueStack::push(slots - count);
    return ValueStack::top() - slots;
}

std::string Frame::trace() const
{
    constexpr int most = 20;
    std::string lines;
    int left = most;
    for (const Frame* frame = this; frame && left > 0; frame = frame->caller, --left) {
        lines += "\r\t" + frame->self.toText().string() + "/" + (frame->method ? frame->method->word.string() : "");
        if (frame->at && frame->at->node && frame->at->node->token)
            lines += " 行号:" + std::to_string(frame->at->node->line()) + ","
                + frame->at->node->token->getLine().trimmed().string();
    }
    return lines;
}
