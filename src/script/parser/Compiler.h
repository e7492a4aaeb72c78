// Makes what runs out of the parser's tree, and gives each variable its place.

#pragma once

#include "script/parser/Statements.h"

class Compiler {
public:
    explicit Compiler(Program& program) : m_program(program) { }

    void method(const GNode& declaration);
    void topLevel(const GNode& statementOrExpression);
    void fields(const GenTree&);

private:
    void findVariables(const GNode&);
    Variable& variable(const Text& name);
    Variable* variableNamed(const Text& name);
    void settle(Variable&); // The variable is there from here on.
    void unsettle(std::size_t count); // All but the first `count` are no longer certain: their block has ended.
    int newSlot() { return m_program.slots++; }

    Step statement(const GNode&);
    Step make(const GNode&);
    Step body(const GNode&); // The body of an `if` or a loop.
    Step block(const GNode&, std::size_t first = 0); // What it declares is not certain behind it.
    std::vector<Step> steps(const GNode&, std::size_t first);
    Step declaration(const Text& name, Term value, bool isField);
    Step assignment(const GNode&, bool declaresField);
    Step ifStatement(const GNode&);
    Step loop(const GNode&);
    Step loopOver(const GNode&);
    Step switchStatement(const GNode&);
    Step tryStatement(const GNode&);

    Term expression(const GNode&);
    Term increment(const GNode&);
    Term chain(const GNode&);
    Term name(const Text&);
    Term newObject(const GNode&);
    std::vector<Term> terms(const GNode& holder); // The expression list in `holder`, if there is one.

    Program& m_program;
    std::unordered_map<const void*, Variable*> m_variables;
    std::vector<Variable*> m_settled; // The variables that are certain, the latest last.
    bool m_declaresFields = false; // True: the next statement declares fields.
};
