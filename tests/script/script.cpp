/*
 * Exercises the static entry points of Script: evaluate, eval and execute for text, encode and
 * decode for data, and the loading of classes by name or by file. What one call declares stays on
 * the global object in Script::vm and is read by the calls after it, so the statements within a
 * test can't be reordered freely. Script::init puts a new object there, while loaded classes and
 * names given to addAPI remain. The loading test also needs a HandDevice, whose package folder
 * supplies the files and whose step() completes a load.
 */
#include "script/fixture.h"

#include "device/hand/hand_device.h"
#include "object/json.h"

#include <cmath>
#include <filesystem>
#include <fstream>
#include <unistd.h>

class Facade : public Scripts { };

TEST_F(Facade, EvaluatesLinesOfPeople)
{
    // The lines share one global object and run in order: hero starts with hp 5, the third line
    // makes it 7, and the later ones read 7. Reading through the missing pet gives null instead of
    // an error, while an unknown global name is an error. The last message shows that a semicolon
    // is added to the line before it is parsed.
    const std::pair<const char*, const char*> cases[] = { // line, result as JSON or error
        { "Math.max(1, 2) + Number.MAX_VALUE * 0", "2" }, { "var hero = {hp: 5}", "null" },
        { "hero.hp += 2; return hero", R"({"hp":7})" }, { "hero.name == undefined", "true" },
        { "hero.pet.name", "null" }, { "[hero.hp, \"a\"]", R"([7,"a"])" }, { "heroo.hp", "nothing is called heroo" },
        { "hero.hp.toFixed(1)", R"("7.0")" }, { "hero.hp.fly()", "7 has no member fly" },
        { "x = 5", "nothing is called x; var declares it" },
        { "Math.maximum(1, 2)", "[class Math] has no member maximum" },
        { "hero.hp +", "____globalclass语法错误>行号:0,hero.hp +;，单词：;" }
    };
    // One column serves both outcomes. A line that throws where a value is expected still fails,
    // because its message differs from the expected JSON.
    for (const auto& [line, result] : cases)
        try {
            EXPECT_EQ(writeJson(Script::evaluate(line)), result) << line;
        } catch (const Error& error) {
            EXPECT_STREQ(error.what(), result) << line;
        }
}

TEST_F(Facade, RunsTextsOnTheGlobalObject)
{
    EXPECT_EQ(Script::eval("1 + 2 * 3"), 7);
    EXPECT_EQ(Script::eval("args[0] * 2", { { 21 } }), 42);
    EXPECT_EQ(Script::eval("args[0] + args.length", { { "a", "b" } }), "a2");
    // The text is the same as two lines above but the argument is not. A parsed text that is kept
    // for reuse must not keep its arguments, or this would give 42 again.
    EXPECT_EQ(Script::eval("args[0] * 2", { { 4 } }), 8) << "the one that was parsed before";
    EXPECT_EQ(Script::execute("var n = 5; return n + 1;"), 6);
    EXPECT_EQ(Script::eval("n"), 5);
    // n was left at 5, because n + 1 didn't change it. Here it becomes 6, and the argument 1 makes
    // 7.
    EXPECT_EQ(Script::execute("n++; return args[0] + n;", { { 1 } }), 7);

    // The loop brings calls to 4, and twice(1) and twice(2) bring it to 7. The two native calls
    // below then give 8 and 9, which shows that they work on the same variable.
    Script::execute("var calls = 0; function count() { calls++; }");
    EXPECT_TRUE(Script::execute("for (var i = 0; i < 4; i++) { count(); } k = 1;").isUndefined());
    Script::execute("function twice(a) { calls += a; return calls; } twice(1); twice(2);");
    EXPECT_EQ(Script::vm->call("twice", list({ 1 })), 8);
    EXPECT_EQ(Script::getFunc("twice")(1), 9);
    // Assigning to the undeclared k raised no error in execute, but it didn't create a global
    // either.
    EXPECT_TRUE(Script::eval("k").isUndefined());

    Script::LoadFromString("class Town { static var name = \"T\"; static function greet(who) { return name + who; } }");
    EXPECT_EQ(Script::getStaticFunc("Town", "name"), "T");
    EXPECT_EQ(Script::getStaticFunc("Town", "greet").function()("!"), "T!");
    // An unknown class gives nullptr here, whereas Script::New throws for one.
    EXPECT_EQ(Script::getStaticFunc("City", "greet"), nullptr);
    // A method can be added to a class that is already loaded, and an object made afterwards has
    // it.
    Script::declare("function late() { return 6; }", "Town");
    EXPECT_EQ(Value(Script::New("Town")).call("late", {}), 6);

    EXPECT_THROW(Script::eval("1 +"), Error);
    // eval takes a single expression, so a second statement is refused.
    EXPECT_THROW(Script::eval("1; twice(1)"), Error);
    EXPECT_THROW(Script::execute("o.p = 1;"), Error);
    EXPECT_TRUE(hasLogged("左值取值null"));
    EXPECT_EQ(Script::eval("args[0] is 5", { { 1 } }).kind(), Value::Kind::Null);
    EXPECT_THROW(Script::getFunc("nobody"), Error);
    EXPECT_THROW(Script::New("Nobody"), Error);
    EXPECT_THROW(Script::New(), Error);
}

TEST_F(Facade, StartsAgain)
{
    Script::LoadFromString("class Kept { function root() { return _root; } }");
    Script::addAPI("twelve", 12);
    // Holding the old object keeps it alive, so the new one can't be given the same address and
    // the comparison below means something.
    const Ref<DY> before = Script::vm;
    EXPECT_EQ(Script::execute("var n = 1; return n;"), 1);
    Script::init("root", "class Start { var n = 3; function Start() { n++; } }");
    EXPECT_NE(Script::vm, before);
    EXPECT_EQ(Script::execute("var n = 1; return n;"), 1) << "what the former one declared is declared again";
    EXPECT_EQ(Value(Script::New("Kept")).call("root", {}), "root");
    EXPECT_EQ(Script::eval("twelve"), 12);

    // init is called here from within a running script. The list is evaluated from left to right,
    // so n is read after the global object has been replaced and still gives 5 from the old one.
    // The next evaluate works on the new object, where n is unknown.
    Script::addAPI("again", Function([] { Script::init(); }));
    Script::execute("var n = 5;");
    EXPECT_EQ(writeJson(Script::evaluate("[again(), n]")), "[null,5]") << "what runs goes on where it was";
    EXPECT_THROW(Script::evaluate("n"), Error);
}

TEST_F(Facade, WritesAndReadsData)
{
    // The keys cover both forms of writing: a reserved word, a space, a number and an empty key
    // need quotes, while a.b and Chinese letters do not.
    const Value data = record({ { "k", "a \"b\"\n\\" }, { "a.b", 1.5 }, { "new", list({ 1, nullptr, true, -3 }) },
        { "b c", record() }, { 3, list() }, { "", "\t" }, { "商店", NAN } });
    const Text text = Script::encode(data);
    EXPECT_EQ(text, R"({k:"a \"b\"\n\\",a.b:1.5,"new":[1,null,true,-3],"b c":{},"3":[],"":"\t",商店:NaN})");
    // Comparing the texts gets round NaN, which is not equal to itself.
    EXPECT_EQ(Script::encode(Script::decode(text)), text);
    EXPECT_EQ(Script::encode(list({ Value(), 1e21 })), "[null,1e+21]");
    // The dot belongs to the key and is not a path into a nested object.
    EXPECT_EQ(Script::decode("{a.b:1}")["a.b"], 1);

    // decode takes literal data only. touch() leaves a trace when it runs, so touched still being
    // 0 after the loop proves that no refused text was partly executed.
    Script::execute("var touched = 0; function touch() { touched = 1; return 1; }");
    for (const char* harmful : { "touch()", "[touch()]", "{a: touch()}", "1 + 1", "touched", "new Sprite()",
             "touched++", "1; touch()", "{a: this}", "[1", "1e5" })
        EXPECT_THROW(Script::decode(harmful), Error) << harmful;
    EXPECT_EQ(Script::eval("touched"), 0);

    const Ref<List> endless = list();
    // The list contains itself, so encode must stop with an Error, which a script can catch as
    // well.
    endless->add(endless);
    EXPECT_THROW(Script::encode(endless), Error);
    EXPECT_EQ(Script::execute("try { Script.encode(args[0]); } catch (error) { return 1; }", { endless }), 1);
    // Emptying the list breaks the cycle. Otherwise it would hold a reference to itself and never
    // be freed.
    endless->items.clear();
}

TEST_F(Facade, KnowsTheGlobalFunctions)
{
    // The first sum is 12 + 31 + 3. In the String row the text on the left turns each plus into
    // joining, so int(-7.9), cut towards zero, adds "-7". decodeURI leaves %2F as it is because a
    // slash has a meaning of its own in an address, while decodeURIComponent decodes it.
    const std::pair<const char*, const char*> cases[]
        = { { "parseInt(\"12px\") + parseInt(\"0x1F\") + parseInt(\"11\", 2)", "46" },
              { "parseFloat(\"1.5e1x\")", "15" }, { "isNaN(\"x\") && !isNaN(\"3\")", "true" },
              { "isXMLName(\"a-1\") && !isXMLName(\"1a\")", "true" },
              { "String(5) + int(-7.9) + Number(\"1.5\")", R"("5-71.5")" },
              { "encodeURI(\"a b/中?\")", R"("a%20b/%E4%B8%AD?")" }, { "encodeURIComponent(\"a/b\")", R"("a%2Fb")" },
              { "decodeURIComponent(\"%E4%B8%AD%2F\")", "\"中/\"" }, { "decodeURI(\"%E4%B8%AD%2F\")", "\"中%2F\"" } };
    for (const auto& [expression, result] : cases)
        EXPECT_EQ(writeJson(Script::eval(expression)), result) << expression;
    EXPECT_THROW(Script::eval("decodeURI(\"%4\")"), Error);
    Script::execute("trace(1, \"a\", null);");
    EXPECT_TRUE(hasLogged("1 a null\n"));
}

TEST_F(Facade, LoadsClassesOfThePackage)
{
    // The process id keeps test processes that run at the same time out of each other's folder.
    const std::filesystem::path folder
        = std::filesystem::temp_directory_path() / ("script-package-" + std::to_string(::getpid()));
    std::filesystem::create_directories(folder / "script");
    // The file begins with a UTF-8 byte order mark, which must be skipped before the word class.
    // The literal is split because the c of class is a hex digit and would be read as part of the
    // last escape.
    std::ofstream(folder / "script" / "Monster.sk") << "\xEF\xBB\xBF"
                                                    << "class Monster { var hp = 5; }";
    // This one lies beside the script folder, not in it, so no class name may reach it, whether by
    // parent steps, backslashes or an absolute path.
    std::ofstream(folder / "Secret.sk") << "class Secret { }";
    {
        HandDevice device{ HandDevice::Options{ .package = folder } };
        EXPECT_EQ(Value(Script::New("Monster"))["hp"], 5);
        EXPECT_TRUE(hasLogged("load==Monster\n"));
        for (const char* name : { "Nobody", "../Secret", "x/../../Secret", "..\\Secret", "/etc/passwd", "" })
            EXPECT_FALSE(GenTree::hasScript(name)) << name;
        EXPECT_TRUE(hasLogged("Nobody不存在\n"));

        // LoadFromFile counts from the package folder itself, and the class is there once the
        // device has stepped. A path that leaves the package throws at once, while a missing file
        // throws only in step().
        Script::LoadFromFile("Secret.sk");
        device.step();
        EXPECT_TRUE(GenTree::Branch()->has("Secret"));
        EXPECT_THROW(Script::LoadFromFile("../Secret.sk"), Error);
        Script::LoadFromFile("Nobody.sk");
        EXPECT_THROW(device.step(), Error);
    }
    std::filesystem::remove_all(folder);
}
