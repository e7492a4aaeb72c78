// The tree that the parser makes of a script. What runs is made of it when it is first needed.

#pragma once

#include "object/class.h"
#include "script/parse/Token.h"

#include <optional>

class Program;

enum class GNodeType {
    FunDecl = 0,
    VarDecl = 1,
    Params = 2,
    MOP = 3,
    LOP = 4,
    COP = 5,
    Stms = 6,
    AssignStm = 7,
    IfElseStm = 8,
    WhileStm = 9,
    ForStm = 10,
    ReturnStm = 11,
    FunCall = 12,
    VarID = 13,
    ConstID = 14,
    EXPS = 15,
    newClass = 17,
    importStm = 19,
    LOPNot = 22,
    Nagtive = 23,
    IDENT = 24,
    ForInStm = 25,
    newArray = 26,
    newObject = 27,
    Index = 28,
    SWITCH = 29,
    CASE = 30,
    DEFAULT = 31,
    TRY = 32,
    CATCH = 33,
    BREAK = 35,
    CONTINUE = 36,
    ELSEIF = 37,
    PREINCREMENT = 38,
    INCREMENT = 39,
    ForEACHStm = 40
};

class GNode final : public Object {
public:
    GNode();
    ~GNode() override;
    void construct(GNodeType type) { gtype = type; }
    void construct(GNodeType type, const std::optional<Token>& token);

    void addChild(const Ref<GNode>& child) // The child is whole by now.
    {
        childs.push_back(child);
        depth = std::max(depth, child->depth + 1);
    }
    GNodeType nodeType() const { return gtype; }
    Value value() const { return token ? token->value : Value(); }
    int line() const { return token ? token->line : 0; }
    Text name() const;
    Text toString() const; // One line for each node, with a "-" for each level.
    Text toText() const override { return toString(); }

    GNodeType gtype = GNodeType::Stms;
    std::optional<Token> token;
    Text word;
    Text vartype; // The declared type; nothing holds to it.
    bool istatic = false;
    std::vector<Ref<GNode>> childs;
    int depth = 0; // Levels below this one.

    std::unique_ptr<Program> program; // What runs, once it has run.

private:
    void print(std::string& text, int depth) const;
};

template <>
Class& classOf<GNode>();
