/*
 * Turns the words of a Lex into GNode trees by recursive descent, one pass from left to right.
 * m_index marks the next word: isAt() looks at it, skip() takes it if it fits, and match() takes
 * it or throws through fail(). A whole class goes in through source(), loose text through
 * declarations() or declaration(), and both enter fields and methods in the GenTree. Statements
 * rest on expression(), which descends through comparison() and arithmetic() to operand() and
 * chain(). Level bounds the nesting of calls, node() the depth of the tree.
 */
#include "script/parser/Parser.h"

#include "object/console.h"

namespace {

// Each pair of parentheses takes three levels, as operand(), expression() and comparison() hold
// one each. An expression inside 332 pairs still passes: 333 times three is 999.
constexpr int deepest = 1000; // Levels of the tree, and of parentheses in the text.

int priority(const Token& token) { return token.word == "+" || token.word == "-" ? 1 : 2; }

} // namespace

Parser::Parser(const Lex& lex, GenTree& tree) : m_lex(lex), m_tree(tree) { }

// Counts one level of recursion for as long as it lives, so the count also falls when an exception
// unwinds.
struct Parser::Level {
    explicit Level(Parser& parser) : parser(parser)
    {
        if (++parser.m_depth > deepest) {
            // A constructor that throws gets no destructor call, so the level has to be given back
            // before fail().
            --parser.m_depth;
            parser.fail("嵌套过深");
        }
    }
    ~Level() { --parser.m_depth; }

    Parser& parser;
};

// C++ does not fix the order in which arguments are evaluated. A call of this may therefore read
// on in the text in one argument only; whatever stands earlier is first read into a local, as in
// forStatement().
template <class... Child>
Ref<GNode> Parser::node(GNodeType type, const std::optional<Token>& token, const Child&... children) const
{
    const Ref<GNode> made = make<GNode>(type, token);
    (made->addChild(children), ...);
    // A long sum is built in a loop and deepens the tree without deepening the calls. Level can't
    // notice that, so the tree itself is measured.
    if (made->depth > deepest)
        fail("嵌套过深");
    return made;
}

// Words

bool Parser::isAt(TokenType type, std::string_view word, std::size_t ahead) const
{
    // Past the last word nothing matches, so callers may look ahead without a check of their own.
    if (m_index + ahead >= m_lex.words.size())
        return false;
    const Token& token = m_lex.words[m_index + ahead];
    return token.type == type && (word.empty() || token.word == word);
}

bool Parser::skip(TokenType type, std::string_view word)
{
    const bool isThere = isAt(type, word);
    m_index += isThere;
    return isThere;
}

const Token& Parser::match(TokenType type, std::string_view word)
{
    if (!isAt(type, word))
        fail();
    return m_lex.words[m_index++];
}

void Parser::fail(const std::string& message) const
{
    const std::string start = m_tree.name.isEmpty() ? "null" : m_tree.name.string();
    // Once the words run out, a failure of the Lex is the cause to report. While words remain, the
    // error at the current word comes first.
    if (m_index >= m_lex.words.size() && m_lex.failure)
        throw Error(start + "语法错误>" + m_lex.failure.string());
    const bool isAtEnd = m_index >= m_lex.words.size();
    const Token none{};
    // At the end the last word still supplies a line to point at. An empty token serves when there
    // are no words, since back() needs at least one.
    const Token& token = m_lex.words.empty() ? none : isAtEnd ? m_lex.words.back() : m_lex.words[m_index];
    throw Error(start + "语法错误>行号:" + std::to_string(token.line) + "," + token.getLine().string() + "，单词："
        + (isAtEnd ? "（结束）" : token.word.string()) + (message.empty() ? "" : "，" + message));
}

void Parser::end()
{
    while (skip(TokenType::Semicolon)) { }
    // Having used up the words is not enough: the Lex may have failed right after the last of
    // them.
    if (m_index < m_lex.words.size() || m_lex.failure)
        fail();
}

// Classes

void Parser::source()
{
    if (!skip(TokenType::keypackage))
        return classPart();
    m_tree.Package = isAt(TokenType::ident) ? dottedName() : Text("");
    match(TokenType::LBRACE);
    classPart();
    match(TokenType::RBRACE);
}

Text Parser::dottedName()
{
    Text name = match(TokenType::ident).word;
    while (skip(TokenType::DOT))
        name += "." + match(TokenType::ident).word;
    return name;
}

// Takes exactly one word after the colon, whatever its type, so keywords and signs pass as well.
Text Parser::type(const char* otherwise)
{
    if (!skip(TokenType::Colon))
        return otherwise;
    if (m_index >= m_lex.words.size())
        fail();
    return m_lex.words[m_index++].word;
}

void Parser::import()
{
    match(TokenType::keyimport);
    m_tree.import(dottedName());
    skip(TokenType::Semicolon);
}

void Parser::classPart()
{
    while (isAt(TokenType::keyimport))
        import();
    match(TokenType::keyclass);
    // Has to be set before the members are read: method() compares it to recognise the
    // constructor, and fail() begins its message with it.
    m_tree.name = match(TokenType::ident).word;
    if (skip(TokenType::keyextends))
        m_tree.baseClass = match(TokenType::ident).word;
    match(TokenType::LBRACE);
    while (!skip(TokenType::RBRACE))
        if (isAt(TokenType::keyimport))
            import();
        else
            member(skip(TokenType::keystatic));
}

void Parser::member(bool isStatic)
{
    const bool isMethod = isAt(TokenType::keyfunction);
    if (!isMethod && !isAt(TokenType::keyvar))
        fail();
    const Ref<GNode> declared = isMethod ? method() : variable();
    declared->istatic = isStatic;
    isMethod ? m_tree.addMethod(declared) : m_tree.addField(declared);
}

// `var a:int = 1` becomes an AssignStm that holds the VarDecl and the value; without a value the
// VarDecl is returned alone. One `var` declares one name, as no comma is taken.
Ref<GNode> Parser::variable()
{
    match(TokenType::keyvar);
    const Ref<GNode> declared = node(GNodeType::VarDecl, match(TokenType::ident));
    declared->vartype = type("dynamic");
    Ref<GNode> result = declared;
    if (isAt(TokenType::Assign)) {
        const Token& sign = match(TokenType::Assign);
        result = node(GNodeType::AssignStm, sign, declared, expression());
    }
    skip(TokenType::Semicolon);
    return result;
}

Ref<GNode> Parser::method()
{
    match(TokenType::keyfunction);
    const Token& name = match(TokenType::ident);
    const Ref<GNode> parameters = node(GNodeType::Params, std::nullopt);
    match(TokenType::LParent);
    if (!isAt(TokenType::RParent))
        do {
            parameters->addChild(node(GNodeType::VarID, match(TokenType::ident)));
            parameters->childs.back()->vartype = type("dynamic");
        } while (skip(TokenType::COMMA));
    match(TokenType::RParent);
    const Text resultType = type("void");
    // chain() reads this while the body is parsed, to notice a call of super. One flag is enough,
    // because statement() accepts no function inside a body.
    m_isConstructor = name.word == m_tree.name;
    const Ref<GNode> declared = node(GNodeType::FunDecl, name, parameters, block());
    m_isConstructor = false;
    declared->vartype = resultType;
    return declared;
}

// Statements

Ref<GNode> Parser::declarations()
{
    const Ref<GNode> all = node(GNodeType::Stms, std::nullopt);
    // Each round takes at least one word or throws, so the loop ends. A method is left out of the
    // statements, while a variable is both entered as a field and kept in its place among them.
    while (m_index < m_lex.words.size()) {
        const Ref<GNode> declared = declaration();
        if (declared->gtype != GNodeType::FunDecl)
            all->addChild(declared);
        while (skip(TokenType::Semicolon)) { }
    }
    end();
    return all;
}

Ref<GNode> Parser::declaration()
{
    if (isAt(TokenType::keyfunction)) {
        const Ref<GNode> declared = method();
        m_tree.addMethod(declared);
        return declared;
    }
    if (isAt(TokenType::keyvar)) {
        const Ref<GNode> declared = variable();
        m_tree.addField(declared);
        return declared;
    }
    // A brace at the start is a block here, though expression() would read the same brace as an
    // object.
    return isAt(TokenType::LBRACE) ? block() : statement();
}

Ref<GNode> Parser::block()
{
    const Level level(*this);
    const Ref<GNode> statements = node(GNodeType::Stms, std::nullopt);
    match(TokenType::LBRACE);
    // An unclosed block ends in statement(), which fails when there are no more words.
    while (!skip(TokenType::RBRACE))
        statements->addChild(statement());
    return statements;
}

Ref<GNode> Parser::statement()
{
    if (m_index >= m_lex.words.size())
        fail();
    const Token& first = m_lex.words[m_index];
    switch (first.type) {
    case TokenType::keyif:
        return ifStatement();
    case TokenType::keyfor:
        return forStatement();
    case TokenType::keywhile:
        return whileStatement();
    case TokenType::keytry:
        return tryStatement();
    case TokenType::keyswitch:
        return switchStatement();
    case TokenType::keyvar:
        return variable();
    case TokenType::keyreturn:
        return returnStatement();
    case TokenType::keyimport: {
        ++m_index;
        const Ref<GNode> statement = node(GNodeType::importStm, first);
        statement->word = dottedName();
        m_tree.import(statement->word);
        skip(TokenType::Semicolon);
        return statement;
    }
    case TokenType::keycontinue:
    case TokenType::keybreak:
        ++m_index;
        skip(TokenType::Semicolon);
        return node(first.type == TokenType::keybreak ? GNodeType::BREAK : GNodeType::CONTINUE, first);
    case TokenType::ident:
        return chainStatement();
    case TokenType::constant:
    case TokenType::LParent:
    case TokenType::keynew:
    case TokenType::LOPNot:
    case TokenType::INCREMENT:
        return expressionStatement();
    default:
        if (!isAt(TokenType::MOP, "-"))
            fail();
        return expressionStatement();
    }
}

// Reads the chain on trial. In `a.b = 1` it turns out to be the target; in `a.b + 1` the index
// returns to `a` and everything is read again as an expression. The second reading is harmless:
// besides nodes, a chain leaves only callSuper behind, and setting that twice changes nothing.
Ref<GNode> Parser::chainStatement()
{
    const std::size_t start = m_index;
    const Ref<GNode> target = chain();
    if (!isAt(TokenType::Assign)) {
        m_index = start;
        return expressionStatement();
    }
    const Token& sign = match(TokenType::Assign);
    const Ref<GNode> assignment = node(GNodeType::AssignStm, sign, target, expression());
    skip(TokenType::Semicolon);
    return assignment;
}

Ref<GNode> Parser::expressionStatement()
{
    const Ref<GNode> result = expression();
    skip(TokenType::Semicolon);
    return result;
}

// Parentheses get no node of their own, since the shape of the tree already holds the grouping.
Ref<GNode> Parser::parenthesised()
{
    match(TokenType::LParent);
    const Ref<GNode> inner = expression();
    match(TokenType::RParent);
    return inner;
}

// Must be called at an `if`, as the first word is read unchecked. `if (a) {} else if (b) {} else
// {}` gives three children: two ELSEIF nodes with condition and body, then the bare body of the
// last `else`.
Ref<GNode> Parser::ifStatement()
{
    const Ref<GNode> statement = node(GNodeType::IfElseStm, m_lex.words[m_index]);
    do {
        const bool hasCondition = isAt(TokenType::keyif);
        if (!hasCondition) {
            statement->addChild(block());
            continue;
        }
        const Token& word = match(TokenType::keyif);
        const Ref<GNode> condition = parenthesised();
        statement->addChild(node(GNodeType::ELSEIF, word, condition, block()));
    } while (skip(TokenType::keyelse));
    return statement;
}

Ref<GNode> Parser::forStatement()
{
    const Token& word = match(TokenType::keyfor);
    if (skip(TokenType::keyeach))
        return loopOver(GNodeType::ForEACHStm, "for each 匹配失败");
    // With the parenthesis as word 0, `in` is word 2 of `(i in list)` and word 3 of `(var i in
    // list)`. Another comparison at these places leads here too, and loopOver() then rejects it.
    if (isAt(TokenType::COP, {}, 2) || isAt(TokenType::COP, {}, 3))
        return loopOver(GNodeType::ForInStm, "for in 匹配失败");
    match(TokenType::LParent);
    // statement() takes the semicolon after the first part itself; the one after the condition is
    // matched here. None of the three parts may be empty, since neither statement() nor
    // expression() accepts that.
    const Ref<GNode> first = statement();
    const Ref<GNode> condition = expression();
    match(TokenType::Semicolon);
    const Ref<GNode> update = statement();
    match(TokenType::RParent);
    return node(GNodeType::ForStm, word, first, condition, update, block());
}

Ref<GNode> Parser::loopOver(GNodeType type, const char* error)
{
    match(TokenType::LParent);
    skip(TokenType::keyvar);
    if (!isAt(TokenType::ident))
        fail(error);
    const Ref<GNode> variable = node(GNodeType::VarDecl, match(TokenType::ident));
    // Only `for each` lets the variable state a type. The parameter hides the method type(), hence
    // `this->`.
    variable->vartype = type == GNodeType::ForEACHStm ? this->type("dynamic") : Text("dynamic");
    const Token& word = match(TokenType::COP, "in");
    const Ref<GNode> collection = expression();
    match(TokenType::RParent);
    return node(type, word, variable, collection, block());
}

Ref<GNode> Parser::whileStatement()
{
    const Token& word = match(TokenType::keywhile);
    const Ref<GNode> condition = parenthesised();
    return node(GNodeType::WhileStm, word, condition, block());
}

Ref<GNode> Parser::tryStatement()
{
    const Token& start = match(TokenType::keytry);
    const Ref<GNode> statement = node(GNodeType::TRY, start, block());
    const Token& word = match(TokenType::keycatch);
    match(TokenType::LParent);
    const Ref<GNode> variable = node(GNodeType::VarID, match(TokenType::ident));
    variable->vartype = type("dynamic");
    match(TokenType::RParent);
    statement->addChild(node(GNodeType::CATCH, word, variable, block()));
    if (skip(TokenType::keyfinally))
        statement->addChild(block());
    return statement;
}

// The first child is the value to choose by, and the sections follow. A CASE begins with its own
// value, while a DEFAULT holds nothing but statements. `default` has to come last, because
// statement() refuses a `case` after it.
Ref<GNode> Parser::switchStatement()
{
    const Token& word = match(TokenType::keyswitch);
    const Ref<GNode> choice = node(GNodeType::SWITCH, word, parenthesised());
    match(TokenType::LBRACE);
    while (isAt(TokenType::keycase)) {
        const Token& start = match(TokenType::keycase);
        const Ref<GNode> section = node(GNodeType::CASE, start, expression());
        match(TokenType::Colon);
        caseBody(*section);
        choice->addChild(section);
    }
    if (isAt(TokenType::keydefault)) {
        const Ref<GNode> section = node(GNodeType::DEFAULT, match(TokenType::keydefault));
        match(TokenType::Colon);
        while (!isAt(TokenType::RBRACE))
            section->addChild(statement());
        choice->addChild(section);
    }
    match(TokenType::RBRACE);
    return choice;
}

void Parser::caseBody(GNode& section)
{
    constexpr int most = 201;
    for (int count = 0; !isAt(TokenType::keycase) && !isAt(TokenType::keydefault) && !isAt(TokenType::RBRACE);
         ++count) {
        // 201 statements fit into a section. If it goes on after them, the index stays there, and
        // switchStatement() then fails because it finds no closing brace.
        if (count == most)
            return Console::write("分析case结构陷入死循环，请查看case部分代码");
        section.addChild(statement());
    }
}

Ref<GNode> Parser::returnStatement()
{
    const Ref<GNode> statement = node(GNodeType::ReturnStm, match(TokenType::keyreturn));
    if (!isAt(TokenType::Semicolon))
        statement->addChild(expression());
    // Required here, whereas variable() and expressionStatement() let the semicolon be left out.
    match(TokenType::Semicolon);
    return statement;
}

// Expressions

Ref<GNode> Parser::expression()
{
    const Level level(*this);
    if (isAt(TokenType::LBRACKET))
        return newArray();
    if (isAt(TokenType::LBRACE))
        return newObject();
    const Ref<GNode> left = comparison();
    if (!isAt(TokenType::LOP))
        return left;
    const Token& sign = match(TokenType::LOP);
    // The right side takes all that is left, so `a && b || c` becomes `a && (b || c)`. Each
    // further sign costs one level.
    return node(GNodeType::LOP, sign, left, expression());
}

Ref<GNode> Parser::comparison()
{
    const Level level(*this);
    const Ref<GNode> left = arithmetic();
    if (!isAt(TokenType::COP))
        return left;
    const Token& sign = match(TokenType::COP);
    return node(GNodeType::COP, sign, left, comparison());
}

Ref<GNode> Parser::arithmetic()
{
    // Two stacks take the place of recursion. Between rounds there is one operand more than there
    // are signs, so combine() finds both of its sides.
    std::vector<Ref<GNode>> operands{ operand() };
    std::vector<const Token*> signs; // Signs that wait for their right side, weaker ones first.
    const auto combine = [&] {
        const Ref<GNode> right = std::move(operands.back());
        operands.pop_back();
        operands.back() = node(GNodeType::MOP, *signs.back(), operands.back(), right);
        signs.pop_back();
    };
    while (isAt(TokenType::MOP)) {
        const Token& sign = match(TokenType::MOP);
        // In `1 - 2 * 3 - 4` the first minus waits at `*`, as its priority is 1 against 2. The
        // second minus first joins `2 * 3`, then `1 - (2 * 3)`: equal priority joins too, which
        // makes signs group to the left.
        while (!signs.empty() && priority(*signs.back()) >= priority(sign))
            combine();
        signs.push_back(&sign);
        operands.push_back(operand());
    }
    while (!signs.empty())
        combine();
    return operands[0];
}

// A sign before an operand binds tighter than one between two, so `-a * b` is `(-a) * b`. Only a
// name can go on with dots, brackets or a call; nothing of the kind is read after a constant,
// parentheses or `new`.
Ref<GNode> Parser::operand()
{
    const Level level(*this);
    if (isAt(TokenType::constant))
        return node(GNodeType::ConstID, match(TokenType::constant));
    if (isAt(TokenType::LParent))
        return parenthesised();
    if (isAt(TokenType::keynew))
        return newClass();
    if (isAt(TokenType::ident)) {
        const Ref<GNode> read = chain();
        return isAt(TokenType::INCREMENT) ? node(GNodeType::INCREMENT, match(TokenType::INCREMENT), read) : read;
    }
    const GNodeType type = isAt(TokenType::LOPNot) ? GNodeType::LOPNot
        : isAt(TokenType::INCREMENT)               ? GNodeType::PREINCREMENT
                                                   : GNodeType::Nagtive;
    // Also fails at the end of the text, so the unchecked access below has a word to take.
    if (type == GNodeType::Nagtive && !isAt(TokenType::MOP, "-"))
        fail();
    const Token& sign = m_lex.words[m_index++];
    return node(type, sign, operand());
}

// `a.b[0](1)` becomes one IDENT with four children side by side: two VarID nodes, an Index and a
// FunCall.
Ref<GNode> Parser::chain()
{
    const Token& first = match(TokenType::ident);
    const Ref<GNode> chain = node(GNodeType::IDENT, first, node(GNodeType::VarID, first));
    if (m_isConstructor && first.word == "super" && isAt(TokenType::LParent))
        m_tree.callSuper = true;
    while (isAt(TokenType::LParent) || isAt(TokenType::LBRACKET) || isAt(TokenType::DOT)) {
        if (chain->childs.size() == deepest) // Each member is a level of what runs.
            fail("嵌套过深");
        const Token& sign = m_lex.words[m_index++];
        if (sign.type == TokenType::DOT) {
            chain->addChild(node(GNodeType::VarID, match(TokenType::ident)));
        } else if (sign.type == TokenType::LBRACKET) {
            chain->addChild(node(GNodeType::Index, std::nullopt, expression()));
            match(TokenType::RBRACKET);
        } else {
            const Ref<GNode> call = node(GNodeType::FunCall, std::nullopt);
            list(*call, TokenType::RParent);
            chain->addChild(call);
        }
    }
    return chain;
}

// An empty list leaves `holder` without children; otherwise it gains a single EXPS. Whoever reads
// the tree has to tell the two apart, as read() in Script.cpp does.
void Parser::list(GNode& holder, TokenType end)
{
    if (skip(end))
        return;
    const Ref<GNode> expressions = node(GNodeType::EXPS, std::nullopt);
    do
        expressions->addChild(expression());
    while (skip(TokenType::COMMA));
    match(end);
    holder.addChild(expressions);
}

Ref<GNode> Parser::newArray()
{
    match(TokenType::LBRACKET);
    const Ref<GNode> array = node(GNodeType::newArray, std::nullopt);
    list(*array, TokenType::RBRACKET);
    return array;
}

Ref<GNode> Parser::newObject()
{
    match(TokenType::LBRACE);
    const Ref<GNode> object = node(GNodeType::newObject, std::nullopt);
    if (skip(TokenType::RBRACE))
        return object;
    skip(TokenType::COMMA);
    do {
        object->addChild(
            node(GNodeType::VarID, match(isAt(TokenType::constant) ? TokenType::constant : TokenType::ident)));
        object->childs.back()->word = object->childs.back()->value().toText();
        const Token& colon = match(TokenType::Colon);
        // In `{a:, b:1}` the missing value becomes an empty text, which borrows its line from the
        // colon.
        if (isAt(TokenType::COMMA) || isAt(TokenType::RBRACE))
            object->addChild(node(GNodeType::ConstID, Token{ TokenType::constant, "", "", colon.line, colon.linestr }));
        else
            object->addChild(expression());
    } while (skip(TokenType::COMMA));
    match(TokenType::RBRACE);
    return object;
}

Ref<GNode> Parser::newClass()
{
    const Token& word = match(TokenType::keynew);
    // The token of this node is `new`, so the class name has to go into `word`. Arguments, if
    // there are any, follow in a second child of the newClass node.
    const Ref<GNode> name = node(GNodeType::VarID, word);
    name->word = dottedName();
    const Ref<GNode> created = node(GNodeType::newClass, word, name);
    match(TokenType::LParent);
    list(*created, TokenType::RParent);
    return created;
}
