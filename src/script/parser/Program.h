// What runs: statements and expressions that know where the variables of a call lie.

#pragma once

#include "script/parser/GNode.h"
#include "script/parser/ValueStack.h"

#include <deque>

class DY;
class Expression;
class GenTree;
class Statement;

// A call in progress.
struct Frame {
    Frame(DY& self, Value* slots, const GNode* method = nullptr)
        : self(self),
          slots(slots),
          method(method),
          caller(s_top)
    {
        s_top = this;
    }
    Frame(const Frame&) = delete;
    Frame& operator=(const Frame&) = delete;
    ~Frame() { s_top = caller; }

    std::string trace() const; // Tells where the call stands and who called it, a line for each call.

    DY& self;
    Value* const slots;
    const GNode* const method; // Null for fields and top-level text.
    Frame* const caller;
    const Statement* at = nullptr;
    Value result;
    bool isStrict = false; // True for lines that a person writes: a name that means nothing is an error.

private:
    static inline Frame* s_top = nullptr;
};

enum class Flow { Next, Return, Break, Continue };

class Statement {
public:
    virtual ~Statement() = default;
    Flow perform(Frame& frame) // Runs it, and notes where the call stands, for errors.
    {
        frame.at = this;
        return run(frame);
    }
    virtual Flow run(Frame&) = 0;

    const GNode* node = nullptr; // What it was made of.
};

// A variable is there from its first `var` or assignment on. Until then its name may mean a member.
struct Variable {
    int slot = 0;
    int presence = -1; // The slot that tells whether it is there, where that is not certain.
    bool isCertain = false;
};

class Program {
public:
    explicit Program(const GNode&);
    explicit Program(const GenTree& fields);
    ~Program();

    static Program& of(GNode& node)
    {
        if (!node.program)
            node.program = std::make_unique<Program>(node);
        return *node.program;
    }

    // Makes room for the variables. The arguments, which lie on top of the stack, become the first of them.
    Value* place(const Value* given, int count) const;

    int parameters = 0;
    int slots = 0;
    std::deque<Variable> variables;
    std::unique_ptr<Statement> body;
};
