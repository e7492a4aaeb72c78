/*
 * Runs script text against one global object and turns values into text and back. init() must come
 * first, as globals() throws without `vm`; only evaluate() starts the runtime by itself. eval()
 * and execute() go through run(), or through call() when there are arguments, and both keep parsed
 * trees in treecach under their text. encode() writes a value recursively, and decode() parses
 * such text and reads the tree without running it.
 */
#include "script/parser/Script.h"

#include "device/device.h"
#include "object/stack.h"
#include "object/statics.h"
#include "script/parse/Lex.h"
#include "script/parser/GlobalNames.h"

#include <cmath>
#include <limits>

REFLECT(Script, Object, init, addAPI, getDef, LoadFromString, LoadFromFile, New, eval, execute, declare, getFunc,
    getStaticFunc, encode, decode, vm);

Value Script::_root;
Text Script::scriptdir = "script/";
GenTree::Names Script::globalAPI;
Ref<DY> Script::vm;
std::unordered_map<std::string, Ref<GNode>> Script::treecach;

static const Statics statics(
    Lifetime::Run, Script::_root, Script::scriptdir, Script::globalAPI, Script::vm, Script::treecach);

void Script::init(const Value& root, const Text& source)
{
    _root = root;
    enterGlobalNames(globalAPI);
    treecach.clear(); // The texts' declarations went with the former global class.
    ++GenTree::age;
    const Ref<GenTree> tree = LoadFromString(source ? source : Text("class ") + globalClass + "{}");
    // Has to precede New(), which looks the class up by this name.
    GenTree::Branch()->set(globalClass, tree);
    vm = New(globalClass);
}

void Script::addAPI(const Text& name, const Value& value)
{
    globalAPI[Key(name).id()] = value;
    ++GenTree::age;
}

Value Script::getDef(const Text& dottedName)
{
    Class* type = Class::named(dottedName);
    return type ? Value(type) : Value();
}

GenTree& Script::globals()
{
    if (!vm)
        throw Error("the script runtime is not started");
    return *GenTree::Branch()->get(globalClass).to<GenTree*>();
}

// Classes

Ref<GenTree> Script::LoadFromString(const Text& source)
{
    // The parser accepts no word but `static` before a member, so these modifiers are cut out of
    // the text beforehand.
    Text plain = source;
    for (const char* modifier : { "public ", "private ", "protected ", "override " })
        plain = plain.replaced(modifier, "");
    return GenTree::create(plain);
}

void Script::LoadFromFile(const Text& name)
{
    Files& files = Device::current().files();
    const auto path = Files::inside(files.package(), name);
    if (!path)
        throw Error(name.string() + " is not in the package");
    // The callback keeps its own copy of the name, since it may run after this method has
    // returned. A missing file is therefore reported from there, not to the caller.
    files.readLater(*path, [name](const std::optional<std::string>& source) {
        if (!source)
            throw Error(name.string() + "不存在");
        LoadFromString(Text::fromOutside(*source));
    });
}

Ref<DY> Script::New(const Text& name, Arguments given)
{
    if (!GenTree::hasScript(name))
        throw Error("脚本类=" + name.string() + "尚未定义");
    return make<DY>(GenTree::Branch()->get(name).to<Ref<GenTree>>(), given);
}

// Texts

// The global object, held while it runs: a script may start the runtime anew.
static Ref<DY> held() { return Script::vm; }

Value Script::run(const Text& statements, bool isSingle)
{
    GenTree& tree = globals();
    // If parsing throws, the entry stays null, and the same text is parsed again next time.
    Ref<GNode>& known = treecach[statements.string()];
    if (!known) {
        const Lex lex(statements);
        known = isSingle ? tree.declare(lex) : tree.declares(lex);
    }
    return held()->executeST(known);
}

Value Script::call(const Text& body, Arguments given)
{
    const Text method = "function __niming(args){" + body + "}";
    GenTree& tree = globals();
    // All bodies share one method name, so a known one must be entered again before the call:
    // another body may have taken its place since.
    Ref<GNode>& known = treecach[method.string()];
    if (known)
        tree.addMethod(known);
    else
        known = tree.declare(Lex(method));
    // The method has the single parameter `args`, so the arguments go into a list that is itself
    // the only argument.
    const Ref<List> arguments = list();
    arguments->push(given);
    return held()->call("__niming", list({ arguments }));
}

Value Script::eval(const Text& expression, Arguments given)
{
    // The parser insists on a semicolon after `return`, so `1 + 2` becomes `return 1 + 2;`.
    const Text statement = "return " + expression + ";";
    return given.size() > 0 ? call(statement, given) : run(statement, true);
}

Value Script::execute(const Text& statements, Arguments given)
{
    return given.size() > 0 ? call(statements, given) : run(statements, false);
}

Value Script::evaluate(const Text& line)
{
    if (!vm)
        init();
    GenTree& tree = globals();
    // The prefix keeps these entries apart from those of run(), which may hold a different tree
    // for the same text.
    Ref<GNode>& known = treecach["> " + line.string()];
    try {
        // A line is first tried as an expression, so that it yields a value. `var a = 1` fails
        // behind `return`, leaves the entry null and is then read as statements; if that fails
        // too, the second error goes to the caller.
        if (!known)
            known = tree.declare(Lex("return " + line + ";"));
    } catch (const Error&) {
        known = tree.declares(Lex(line + ";"));
    }
    return held()->execute(known, true);
}

Value Script::declare(const Text& statements, const Text& className)
{
    // Called only for its check that the runtime is started.
    globals();
    if (!GenTree::hasScript(className))
        return {};
    return held()->executeST(GenTree::Branch()->get(className).to<GenTree*>()->declares(Lex(statements)));
}

Function Script::getFunc(const Text& name)
{
    const GenTree::Method* method = globals().entry(name).method;
    if (!method)
        throw Error("there is no global method " + name.string());
    return vm->function(*method);
}

Value Script::getStaticFunc(const Text& className, const Text& member)
{
    DY* object = GenTree::staticObject(className);
    return object ? Value(object)[member] : Value(nullptr);
}

// Data

namespace {

void write(std::string& text, std::string_view word)
{
    // The two rows match by position: a line feed is at index 4 of the first, and index 4 of the
    // second is `n`. Other bytes are copied unchanged.
    constexpr std::string_view meanings = "\"\\\b\f\n\r\t", escapes = "\"\\bfnrt";
    text += '"';
    for (const char letter : word)
        if (const std::size_t known = meanings.find(letter); known != meanings.npos)
            text.append(1, '\\').append(1, escapes[known]);
        else
            text += letter;
    text += '"';
}

void write(std::string& text, const Value& value)
{
    // A value that holds itself would recurse without end; this check stops it, and encode() turns
    // the StackError into an ordinary error.
    checkStack();
    if (value.isText()) {
        write(text, value.view());
    } else if (value.isAbsent()) {
        text += "null";
    } else if (const auto* items = value.as<List>()) {
        text += '[';
        for (int index = 0; index < items->length(); ++index) {
            text += index > 0 ? "," : "";
            write(text, items->at(index));
        }
        text += ']';
    } else if (value.isObject()) {
        const Ref<List> keys = value.object()->keys();
        text += '{';
        for (int index = 0; index < keys->length(); ++index) {
            const Text key = keys->at(index).toText();
            text += index > 0 ? "," : "";
            // The parser takes a single name or constant as a key. The key -1 would be two words,
            // a minus and a 1, so it is written in quotes.
            if (Lex::isName(key, true) || (keys->at(index).isNumber() && keys->at(index).number() >= 0))
                text += key.view();
            else // Written plainly, it would not read back.
                write(text, key.view());
            text += ':';
            write(text, value[keys->at(index)]);
        }
        text += '}';
    } else {
        text += value.toText().view();
    }
}

// Accepts constants, lists, objects and signed numbers, and throws for the rest, so calls and
// variables in the text are never carried out.
Value read(const GNode& node)
{
    switch (node.gtype) {
    case GNodeType::ConstID:
        return node.value();
    case GNodeType::Nagtive:
        // A negative number arrives as a sign with its operand below it; the recursion covers
        // `-Infinity` as well.
        if (const Value number = read(*node.childs[0]); number.isNumber())
            return -number.number();
        break;
    case GNodeType::IDENT:
        // A single child means a bare name; `NaN.a` has two and is refused.
        if (node.childs.size() == 1 && node.childs[0]->word == "NaN")
            return NAN;
        if (node.childs.size() == 1 && node.childs[0]->word == "Infinity")
            return std::numeric_limits<double>::infinity();
        break;
    case GNodeType::newArray: {
        const Ref<List> items = list();
        if (!node.childs.empty())
            for (const Ref<GNode>& item : node.childs[0]->childs)
                items->add(read(*item));
        return items;
    }
    case GNodeType::newObject: {
        const Ref<Map> entries = record();
        for (std::size_t index = 0; index < node.childs.size(); index += 2)
            entries->set(node.childs[index]->word, read(*node.childs[index + 1]));
        return entries;
    }
    default:
        break;
    }
    throw Error("line " + std::to_string(node.line()) + " holds more than data");
}

} // namespace

Text Script::encode(const Value& value)
{
    std::string text;
    try {
        write(text, value);
    } catch (const StackError&) { // The stack is free again: a script that called this may go on.
        throw Error("what holds itself can't be written");
    }
    return text;
}

Value Script::decode(const Text& text)
{
    // Behind `return` an opening brace is read as an object, where at the start it would be a
    // block. The tree is a fresh one, so the global class stays untouched. Empty text becomes
    // `return ;`, which has no child and gives an empty value.
    const Ref<GNode> statement = make<GenTree>()->declare(Lex("return " + text + ";", true));
    if (statement->childs.empty())
        return {};
    return read(*statement->childs[0]);
}
