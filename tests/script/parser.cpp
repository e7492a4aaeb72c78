/*
 * Feeds short class sources to Script::LoadFromString and judges the outcome by the error text, by
 * the result of a run or by the printed tree. Most checks go through error(), which turns a thrown
 * Error into its message, so an empty string means the source was taken. A taken source also
 * leaves its class in GenTree::Branch(), and some checks read that shared table afterwards. The
 * order of the sources therefore matters where the last class A is looked up.
 */
#include "script/fixture.h"

class Grammar : public Scripts {
protected:
    // What the parser says, or "" for a source that it takes.
    static std::string error(const std::string& source)
    {
        // Only Error is turned into text. Another kind of exception passes through and fails the
        // test that called this.
        try {
            Script::LoadFromString(source);
            return "";
        } catch (const Error& error) {
            return error.what();
        }
    }

    static std::string repeated(int count, std::string_view text)
    {
        std::string all;
        for (; count > 0; --count)
            all += text;
        return all;
    }
};

TEST_F(Grammar, TakesAndRefuses)
{
    // Each body is placed in function f of a class A, so the closing braces follow it directly.
    // The false rows fix the limits of the grammar as firmly as the true ones: a typed loop
    // variable is taken by "for each" but not by "for in", a comma may lead an object literal but
    // not end it, and no case may follow default.
    const std::pair<const char*, bool> bodies[] = { { "x = 1", true }, { "return x", false }, { "return x;", true },
        { "return;", true }, { "if (a) b();", false }, { "if (a) { b() } else if (c) { } else { }", true },
        { "for (k in o) {}", true }, { "for (var k in o) {}", true }, { "for (var k:String in o) {}", false },
        { "for each (var k:String in o) {}", true }, { "for each (1 in o) {}", false },
        { "for (var i = 0; i < n; i++) {}", true }, { "for (;;) {}", false }, { "while (a) {}", true },
        { "x = [1, 2].length;", false }, { "f([1, 2], {a: 1});", true }, { "x = {a: 1, };", false },
        { "x = {, a: 1};", true }, { "x = {each: 1};", false }, { "var a = 1, b = 2;", false }, { "a = b = c;", false },
        { "a ? b : c;", false }, { "x = a.class;", false }, { "a.b[1](2).c += 3;", true }, { "new A;", false },
        { "x = new a.b.C(1).d;", false }, { ";", false }, { "{ }", false }, { "function f() {}", false },
        { "try { } catch (e:Error) { } finally { }", true }, { "try { }", false }, { "import a.b.C;", true },
        { "import a.b.*;", false }, { "switch (1) { case 1: x(); break; default: y(); }", true },
        { "switch (1) { default: y(); case 1: }", false }, { "else { }", false }, { "-1; !a; (a); new A();", true } };
    for (const auto& [body, isRight] : bodies)
        EXPECT_EQ(error(std::string("class A { function f() { ") + body + " } }").empty(), isRight) << body;

    // These are whole sources, with no wrapper. Text after the closing brace of a package is
    // ignored and a comment may stay open at the end, but a class, function or block cut off
    // halfway is refused.
    const std::pair<const char*, bool> sources[]
        = { { "package p.q { import x.y.C; class A extends C { } } rest", true }, { "package { class A { } }", true },
              { "class B extends x.y.C { }", false }, { "class A { ; }", false },
              { "class A { function f(a = 1) { } }", false }, { "class A { function f(...rest) { } }", false },
              { "class A { public var a:int; static private function f(a:int, b):void { } }", true },
              { "class A { static import a.b; }", false }, { "class A { function f() { if (a) {", false },
              { "var a;", false }, { "class A { var a", false }, { "class", false }, { "class A { } /* open", true } };
    for (const auto& [source, isRight] : sources)
        EXPECT_EQ(error(source).empty(), isRight) << source;
    // The first source puts A in package p.q and later ones define A again. An empty package here
    // shows that a new definition replaces the old one entirely.
    EXPECT_EQ(GenTree::Branch()->get("A").to<GenTree*>()->Package, "") << "the last one that was right";
}

TEST_F(Grammar, NamesTheLineOfAnError)
{
    // Lines are counted from 0, so the fault in the third line is reported as 2, with the text of
    // that line and the word that didn't fit.
    EXPECT_EQ(error("class A {\n\tfunction f() {\n\t\tvar a = ;\n"), "A语法错误>行号:2,\t\tvar a = ;，单词：;");
    EXPECT_EQ(error("class A {\nfunction f() { x = 1 ~ 2; } }"),
        "A语法错误>行号:1,function f() { x = 1 ~ 2; } }，Unexpected ~");
    // No class name has been read when this fails, so the message starts with null where the
    // others have A.
    EXPECT_EQ(error("klass"), "null语法错误>行号:0,klass，单词：klass");
    EXPECT_NE(error("class A { function f() { for each (1 in a) { } } }").find("for each 匹配失败"), std::string::npos);
    // A source that fails halfway must not leave its class behind, or later code could make
    // objects of an unfinished A.
    EXPECT_FALSE(GenTree::Branch()->has("A"));
}

TEST_F(Grammar, EndsInAnErrorHoweverDeepTheSource)
{
    // At 10000 levels a recursive parser without a limit could exhaust the native stack and end
    // the whole test process, which no catch can prevent. Chains without brackets, such as 1 + 1 +
    // 1, are held to the limit too. The last statement never closes its calls, so the depth has to
    // be noticed before the missing brackets are.
    constexpr int count = 10000;
    const auto body = [](const std::string& statement) { return "class A { function f() { " + statement + " } }"; };
    for (const std::string& statement : { "x = " + repeated(count, "(") + "1" + repeated(count, ")") + ";",
             "x = " + repeated(count, "[") + repeated(count, "]") + ";", "x = " + repeated(count, "!") + "1;",
             "x = 1" + repeated(count, " + 1") + ";", "x = 1" + repeated(count, " || 1") + ";",
             "x = 1" + repeated(count, " < 1") + ";", "x" + repeated(count, ".y") + ";",
             "x" + repeated(count, "[0]") + "++;", repeated(count, "if (1) { ") + repeated(count, "}"),
             "x = " + repeated(count, "{a: ") + "1" + repeated(count, "}") + ";", "x" + repeated(count, "(x") + ";" })
        EXPECT_NE(error(body(statement)).find("嵌套过深"), std::string::npos) << statement.substr(0, 20);
    // What is just allowed also runs.
    EXPECT_EQ(run("return " + repeated(300, "(") + "1" + repeated(300, ")") + repeated(900, " + 1") + ";"), 901);
}

TEST_F(Grammar, PrintsItsTree)
{
    const Ref<GenTree> tree = Script::LoadFromString(
        "package p { import a.Sprite; class A { var n:int = 1; function f(a) { return a.b(1)[2] - n * 3; } } }");
    // The dashes give the depth of a node. The minus stands above the MOP for n * 3, so
    // multiplication binds tighter, while a, b, the call and the index are siblings under one
    // IDENT in the order they are applied.
    EXPECT_EQ(tree->toString(),
        "package p{\rimport a.Sprite;\rclass A{\r"
        "AssignStm =\nint -VarDecl n\n-ConstID 1\n\r"
        "void FunDecl f\n-Params\n--VarID a\n-Stms\n--ReturnStm return\n---MOP -\n----IDENT a\n"
        "-----VarID a\n-----VarID b\n-----FunCall\n------EXPS\n-------ConstID 1\n-----Index\n"
        "------ConstID 2\n----MOP *\n-----IDENT n\n------VarID n\n-----ConstID 3\n\r}\r}");
}
