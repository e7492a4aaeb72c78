// Script objects among native ones: the display, events, the frame loop's hub, and code that expects a compiled class.

#include "script/fixture.h"

#include "assets/VertionVo.h"
#include "device/hand/hand_device.h"
#include "display/container.h"
#include "display/quad.h"
#include "object/stack.h"
#include "shell/MyEventManager.h"
#include "shell/Tool_Function.h"
#include "shell/Tool_ObjUtils.h"

class ScriptObject : public Scripts {
protected:
    // Defines Panel anew on each call, replacing the class of that name, and passes the given
    // arguments to its constructor. Objects made earlier keep the class they were made from.
    static Value panel(const std::string& members, Arguments given = {})
    {
        Script::LoadFromString("import display.Sprite; class Panel extends Sprite { " + members + " }");
        return Script::New("Panel", given);
    }
};

TEST_F(ScriptObject, StandsWhereTheClassStandsThatItExtends)
{
    // The constructor sets x and name without "this". They are properties of the native Sprite,
    // while title is a variable of the script, and both are reached from outside in the same way.
    const Value panel
        = this->panel("var title; function Panel(a, b) { x = a; title = b; name = \"panel\"; }"
                      "function grow(by) { width = width * by; return this.scaleX; }"
                      "function fill() { var quad = new Quad(10, 20); addChild(quad); return numChildren; }",
            { { 30, "T" } });
    // The script object converts to the Sprite it extends. It is the same object seen from the
    // native side, so a change on either side shows on the other.
    const Ref<Sprite> sprite = panel.to<Ref<Sprite>>();
    EXPECT_EQ(sprite->x(), 30);
    EXPECT_EQ(panel["x"], 30);
    EXPECT_EQ(panel["title"], "T");
    // fill has to come before grow. It gives the panel a width of 10, grow asks for 30, and a
    // container gets there by scaling, hence the scaleX of 3. An empty panel would have no width
    // to scale.
    EXPECT_EQ(panel.call("fill", {}), 1);
    EXPECT_EQ(panel.call("grow", { 3 }), 3);
    panel.set("visible", false);
    EXPECT_FALSE(sprite->visible());

    const Ref<Sprite> holder = make<Sprite>();
    // Native code that expects a display object takes the script object directly, and its Sprite
    // becomes the child.
    Tool_Function::addChildF(holder, panel);
    EXPECT_EQ(sprite->parent(), holder.get());
    EXPECT_EQ(Value(holder).call("getChildByName", { "panel" }), sprite);
    EXPECT_TRUE(Tool_Function::isTypeOf(panel, &classOf<Sprite>()));
    panel.call("removeFromParent", {});
    EXPECT_EQ(holder->numChildren(), 0);

    EXPECT_TRUE(panel.has("fill") && panel.has("title") && panel.has("alpha"));
    EXPECT_FALSE(panel.has("nothing"));
    // A missing member is treated in three ways: reading it gives undefined, calling it logs an
    // error and gives null, and writing it throws.
    EXPECT_TRUE(panel["nothing"].isUndefined());
    EXPECT_EQ(panel.call("nothing", {}).kind(), Value::Kind::Null);
    EXPECT_TRUE(hasLogged("executeError=Panel>SUPER [object Sprite]>不存在此方法=nothing"));
    EXPECT_THROW(panel.set("nothing", 1), Error);
}

TEST_F(ScriptObject, HearsEventsAndIsRemovedByTheSameMethod)
{
    // The listeners are added by bare name and through "this", and one is removed through "this"
    // although it was added by bare name. This works only if both forms give equal functions.
    const Value panel = this->panel("var heard = []; function one(event) { heard.push(event.data); }"
                                    "function two(a, b) { heard.push(a); } function none() { heard.push(\"none\"); }"
                                    "function listen(to) { to.addEventListener(\"hit\", one);"
                                    "    to.addEventListener(\"hit\", this.two); to.addEventListener(\"hit\", none); }"
                                    "function leave(from) { from.removeEventListener(\"hit\", this.one); }");
    const Ref<Sprite> sprite = panel.to<Ref<Sprite>>();
    panel.call("listen", { sprite });
    sprite->dispatchEventWith("hit", false, 7);
    // one adds the 7 and none adds its word, ignoring the event it is given. two is called as
    // well, but its first parameter stays empty because one event doesn't fill two parameters,
    // which leaves the gap between the commas.
    EXPECT_EQ(panel["heard"].toText(), "7,,none");
    panel.call("leave", { sprite });
    sprite->dispatchEventWith("hit", false, 8);
    EXPECT_EQ(panel["heard"].toText(), "7,,none,,none");

    const Ref<MyEventManager> hub = make<MyEventManager>();
    for (const char* method : { "one", "two" })
        hub->addListenF("商店_进入", panel[method].function());
    panel.set("heard", list());
    hub->dispatchF("商店_进入", record({ { "data", 9 } }));
    EXPECT_EQ(panel["heard"].toText(), "9,");
    // panel["one"] is fetched again here and still matches the function that was added, so only
    // the listener for two remains.
    hub->removeListenF("商店_进入", panel["one"].function());
    EXPECT_EQ(hub->haveListener("商店_进入"), 1);

    // Functions are compared by object and method together. The same method of a second Panel is a
    // different listener, or removing one panel's listener could remove another's.
    EXPECT_EQ(panel["one"], panel["one"]);
    EXPECT_NE(panel["one"], panel["two"]);
    EXPECT_NE(panel["one"], Value(Script::New("Panel"))["one"]);

    // The function is taken while the panel is alive and called after both the script object and
    // its Sprite are gone. It must do nothing, so heard keeps its value, which can still be read.
    const Function late = panel["none"].function();
    panel.call("dispose", {});
    sprite->retire();
    late();
    EXPECT_EQ(panel["heard"].toText(), "9,") << "a late callback of what is gone";
}

TEST_F(ScriptObject, DropsSurplusArguments)
{
    // Surplus arguments must not spill into the local variables that follow the parameters. If
    // they did, local called with 1, 2, 3 would return 1,2,3 instead of 1,0,0. A local variable
    // declared without a value reads as 0, and a parameter that was not given is empty.
    const Value panel = this->panel("var count = 5;"
                                    "function add() { count = count + 1; return count; }"
                                    "function local(a) { var b; var c; return [a, b, c]; }");
    for (const std::vector<Value>& given : { std::vector<Value>{}, { 1 }, { 1, 2 }, { 1, 2, 3 }, { 1, 2, 3, 4 } }) {
        // add changes count, so it is set back to 5 for each list of arguments and must give 6
        // every time.
        panel.set("count", 5);
        EXPECT_EQ(panel.call("add", Arguments(given)), 6) << given.size();
        EXPECT_EQ(panel["count"], 6) << given.size();
        EXPECT_EQ(panel.call("local", Arguments(given)).toText(), given.empty() ? ",0,0" : "1,0,0") << given.size();
    }
}

TEST_F(ScriptObject, ReachesItsStaticMembersByTheNameOfItsClass)
{
    // own starts at 0 and the constructor sets it to 1, so the last check shows that the
    // constructor ran after the initial values were set.
    Script::LoadFromString("class Town { static var count = 3; var own = 0; function Town() { own = 1; }"
                           "    function read() { return Town.count; } function write(a) { Town.count = a; } }");
    Script::LoadFromString("class City extends Town { function grow() { Town.count = Town.count + 1; } }");
    const Value town = Script::New("Town"), city = Script::New("City");
    EXPECT_EQ(town.call("read", {}), 3);
    // There is one count for all. It goes from 3 to 8 through a Town and to 9 through a City, and
    // the Town then reads 9. The subclass reaches it by the name of its base and gets no copy of
    // its own.
    town.call("write", { 8 });
    city.call("grow", {});
    EXPECT_EQ(town.call("read", {}), 9);
    EXPECT_EQ(town["own"], 1);
}

TEST_F(ScriptObject, KeepsItsErrorsToItself)
{
    const Value panel
        = this->panel("var done = 0;\nfunction fail(a, b) {\n"
                      "    for (var i = 0; i < 3; i++) { done++; getChildAt(1, 2); addChild(5); }\n}"
                      "function go() { var kept = 4; var result = fail(1, \"x\"); return [result, kept]; }"
                      "function one(a) { return a; } function wrong() { one(); return 1; }"
                      "function endless() { return endless() + endless(); }"
                      "function careful() { try { addChild(5); } catch (e:Error) { return e.message; }"
                      "    finally { done = 10; } }");
    // The error ends fail in the first turn of its loop, so done is 1 and not 3. Its caller gets
    // an empty result and carries on with its own variable kept intact.
    EXPECT_EQ(panel.call("go", {}).toText(), ",4");
    EXPECT_EQ(panel["done"], 1);
    EXPECT_TRUE(hasLogged("executeError=调用>Panel类的fail1,x出错>\r5 is not a DisplayObject\r\tPanel/fail 行号:2,for"))
        << log;
    EXPECT_TRUE(hasLogged("\r\tPanel/go 行号:3"));

    // Inside a script the missing argument is an error that ends wrong before its return 1, so
    // null comes back. A native call by name is lenient, while the function taken as a value
    // throws to its native caller.
    EXPECT_EQ(panel.call("wrong", {}).kind(), Value::Kind::Null) << "a method of one parameter takes one argument";
    EXPECT_EQ(panel.call("one", {}).kind(), Value::Kind::Undefined) << "by its name it takes any";
    EXPECT_THROW(panel["one"].function()(), Error);

    // The script catches an error raised by native code. Its finally block still runs after the
    // return in the catch, which sets done to 10.
    EXPECT_EQ(panel.call("careful", {}), "5 is not a DisplayObject");
    EXPECT_EQ(panel["done"], 10);

    // The log is emptied so that its size below measures this one failure. The left call never
    // returns, so the right one is never reached, and only the limit on nested calls ends it.
    log.clear();
    EXPECT_TRUE(panel.call("endless", {}).isAbsent());
    EXPECT_TRUE(hasLogged("too many calls within each other")) << log;
    EXPECT_LT(log.size(), 5000u) << "one report, not one for each level";
}

TEST_F(ScriptObject, MakesItsBaseOnceOrWhenTold)
{
    // live counts the Quads that exist. A constructor that calls super itself must not also get a
    // base made for it beforehand, or the count would rise by 2.
    const int before = classOf<Quad>().live;
    Script::LoadFromString("class Box extends Quad { function Box(size) { super(size, size * 2, 0xFF); }"
                           "    function swap() { super(1, 1); return super; } }");
    const Value box = Script::New("Box", { { 10 } });
    EXPECT_EQ(classOf<Quad>().live, before + 1);
    EXPECT_EQ(box["height"], 20);
    EXPECT_EQ(box["color"], 0xFF);
    // super may be called again later from an ordinary method, and used as a value it gives the
    // base, which now has the height of the second call.
    EXPECT_EQ(box.call("swap", {})["height"], 1);

    // A script base is an object of its own, whose methods see nothing of the derived one.
    Script::LoadFromString("class Base { var hp = 5; var log; function hit() { hp--; return name(); }"
                           "    function name() { return \"base\"; } static var all = 3; }");
    Script::LoadFromString(
        "class Derived extends Base { var mp = 1; function name() { return \"derived\"; }"
        "    function test() { hp = 9; return [hit(), super.hp, this.hp, name(), super.name()]; } }");
    const Value derived = Script::New("Derived");
    // hp = 9 reaches the variable of the base, and hit lowers it to 8 and calls the name of Base,
    // not the one in Derived. Both super.hp and this.hp then read the same 8, and only the
    // unqualified name() finds the derived method.
    EXPECT_EQ(derived.call("test", {}).toText(), "base,8,8,derived,base");
    EXPECT_EQ(derived["base"]["hp"], 8);
    EXPECT_EQ(derived.toText(), "Derived");
    EXPECT_TRUE(Script::evaluate("new Derived() is Base"));
    EXPECT_FALSE(Script::evaluate("new Base() is Derived"));

    // A script that takes the name of the compiled class extends that.
    Script::LoadFromString("class Sprite extends Sprite { function Sprite() { x = 4; } }");
    EXPECT_EQ(Value(Script::New("Sprite")).to<Ref<Sprite>>()->x(), 4);
    // Snake can be loaded before Tail exists, because what it extends is looked up when an object
    // is made. That is also when the circle shows, and it has to end in a StackError instead of
    // endless recursion.
    Script::LoadFromString("class Snake extends Tail { }");
    Script::LoadFromString("class Tail extends Snake { }");
    EXPECT_THROW(Script::New("Snake"), StackError);
    // Each Egg makes another while its variables are being set, so the circle can also run through
    // an initial value.
    Script::LoadFromString("class Egg { var hen = new Egg(); }");
    EXPECT_THROW(Script::New("Egg"), StackError);
}

TEST_F(ScriptObject, FindsItsOwnInterfaceFirst)
{
    // The names that a script object has of its own, such as toString and call, win over methods
    // of the script, even when the script itself calls them.
    const Value panel = this->panel("var fun; function a() { } function toString() { return \"mine\"; }"
                                    "function text() { return toString(); }"
                                    "function add() { var t = \"abc\"; fun = t.indexOf; return fun(\"c\"); }");
    EXPECT_EQ(panel.call("toString", {}), "Panel");
    EXPECT_EQ(panel.call("text", {}), "Panel");
    EXPECT_TRUE(panel["_rootnode"]["motheds"].has("a"));
    EXPECT_FALSE(panel["_rootnode"]["motheds"].has("onStart"));
    // Here call is the object's own method and "add" is its argument. indexOf stays bound to "abc"
    // while it is kept in fun, so it finds c at 2, and it still finds b at 1 after add has
    // returned and t is gone.
    EXPECT_EQ(panel.call("call", { "add" }), 2);
    EXPECT_EQ(panel.call("fun", { "b" }), 1);
    EXPECT_EQ(panel.call("call", { "nobody", list() }).kind(), Value::Kind::Null);
    EXPECT_TRUE(hasLogged("executeError=Panel的方法:nobody 未定义"));
}

TEST_F(ScriptObject, ReplacesACompiledClassThatTheServerHasUpdated)
{
    HandDevice device;
    // Every call asks for the class by name with the same arguments, so a changed width can only
    // come from a changed class.
    const auto create = [] { return Value(Tool_Function::onNewClass("display.Quad", { { 10, 20 } })); };
    const Ref<VertionVo> versions = VertionVo::getInstance();
    EXPECT_EQ(create()["width"], 10);
    // The source is filed under the short name, although the class is asked for with its package.
    // Its constructor doubles w, so 10 becomes 20.
    versions->change代码资源("Quad",
        "package display { public class Quad extends Quad { private var big:Boolean = true;"
        "    public function Quad(w:int, h:int) { super(w * 2, h); }"
        "    override public function show(holder:Sprite):void { holder.addChild(this); } } }");
    versions->changeVertion("Quad", 6);
    const Value quad = create();
    EXPECT_EQ(quad["width"], 20);
    EXPECT_TRUE(quad["big"]);
    const Ref<Sprite> holder = make<Sprite>();
    quad.call("show", { holder });
    EXPECT_EQ(holder->width(), 20);
}

TEST_F(ScriptObject, EndsWithWhatItExtendsUnlessItSaysHow)
{
    const Ref<Sprite> stage = make<Sprite>();
    // Without a destroyF of its own the panel is taken off the stage. With one, that method runs
    // instead and nothing else removes the panel, so the stage keeps 1 child.
    for (const char* members : { "", "var ended; function destroyF() { ended = true; }" }) {
        const Value panel = this->panel(members);
        Tool_Function::addChildF(stage, panel);
        Tool_ObjUtils::destroyF_One(panel);
        EXPECT_EQ(stage->numChildren(), *members ? 1 : 0);
        EXPECT_EQ(panel["ended"] == true, *members != 0);
    }
}

TEST_F(ScriptObject, OutlivesTheNameOfItsClass)
{
    // Two different classes use the same name in turn, and the name is removed after each object
    // is made. Each object must keep the methods of its own class, so the first still lacks the
    // onStart that the second brought in.
    std::vector<Ref<DY>> frames;
    for (const char* text :
        { "function onFrame() { qobj.count += 1; }", "var t = 2; function onStart() { return t; }" }) {
        Script::LoadFromString(
            "class QscriptClass { public var qobj; public function QscriptClass(o) { qobj = o; } " + Text(text) + " }");
        frames.push_back(Script::New("QscriptClass", { { record({ { "count", 1 } }) } }));
        GenTree::Branch()->remove("QscriptClass");
    }
    EXPECT_THROW(Script::New("QscriptClass"), Error);
    EXPECT_TRUE(frames[0]->_rootnode()->hasMethod("onFrame"));
    EXPECT_FALSE(frames[0]->_rootnode()->hasMethod("onStart"));
    frames[0]->call("onFrame");
    EXPECT_EQ(Value(frames[0])["qobj"]["count"], 2);
    EXPECT_EQ(frames[1]->call("onStart"), 2);
}
