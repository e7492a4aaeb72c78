// Reads the words of a script into its class part.
//
// Bodies always stand in braces, and an assignment is a statement. Literals of lists and objects stand where a whole
// expression does. "&&" and "||" share one level and group to the right, and so do all comparisons.

#pragma once

#include "script/parse/Lex.h"
#include "script/parser/GenTree.h"

class Parser {
public:
    Parser(const Lex&, GenTree&);

    void source(); // A class, within a package or alone.
    Ref<GNode> declarations(); // All that there is; fields and methods are entered in the class part.
    Ref<GNode> declaration(); // The same for a single one.
    void end(); // Fails when more follows.

private:
    struct Level;

    template <class... Child>
    Ref<GNode> node(GNodeType, const std::optional<Token>&, const Child&... children) const;

    bool isAt(TokenType type, std::string_view word = {}, std::size_t ahead = 0) const;
    bool skip(TokenType, std::string_view word = {});
    const Token& match(TokenType, std::string_view word = {});
    [[noreturn]] void fail(const std::string& message = "") const;

    Text dottedName();
    Text type(const char* otherwise);
    void import();
    void classPart();
    void member(bool isStatic);
    Ref<GNode> variable();
    Ref<GNode> method();
    Ref<GNode> block();

    Ref<GNode> statement();
    Ref<GNode> ifStatement();
    Ref<GNode> forStatement();
    Ref<GNode> loopOver(GNodeType, const char* error);
    Ref<GNode> whileStatement();
    Ref<GNode> tryStatement();
    Ref<GNode> switchStatement();
    void caseBody(GNode&);
    Ref<GNode> returnStatement();
    Ref<GNode> chainStatement();
    Ref<GNode> expressionStatement();

    Ref<GNode> expression();
    Ref<GNode> comparison();
    Ref<GNode> arithmetic();
    Ref<GNode> operand();
    Ref<GNode> chain();
    Ref<GNode> newArray();
    Ref<GNode> newObject();
    Ref<GNode> newClass();
    Ref<GNode> parenthesised();
    void list(GNode& holder, TokenType end); // The expressions up to `end`, which is taken too.

    const Lex& m_lex;
    GenTree& m_tree;
    std::size_t m_index = 0;
    int m_depth = 0;
    bool m_isConstructor = false;
};
