// The front of the script runtime. Scripts reach every registered class, so only verified sources may come here.
//
//     Script::LoadFromString("class Greeter extends Sprite { function greet(name) { return \"Hi \" + name; } }");
//     const Ref<DY> greeter = Script::New("Greeter");
//     Value(greeter).call("greet", { "阿尔" });

#pragma once

#include "script/parser/DY.h"

class Script final : public Object {
public:
    static constexpr const char* globalClass = "____globalclass";

    // Starts the runtime, or starts it again: with another root and a new global object. Classes stay.
    static void init(const Value& root = {}, const Text& source = nullptr);
    static void addAPI(const Text& name, const Value& value); // A name that all scripts know.
    static Value getDef(const Text& dottedName); // A compiled class; undefined when there is none.

    static Ref<GenTree> LoadFromString(const Text& source);
    static void LoadFromFile(const Text& name); // Reads a file of the package. The class is there in a later frame.
    static Ref<DY> New(const Text& name = "__DY", Arguments = {});

    // For people and tests: an expression gives its value, statements what they return. Every registered class is in
    // reach, `var` lasts, and whatever means nothing is an error. Starts the runtime where that has not happened.
    static Value evaluate(const Text& line);

    // The text runs on the global object. With arguments, which it reads as `args`, errors are reported and give null.
    static Value eval(const Text& expression, Arguments = {});
    static Value execute(const Text& statements, Arguments = {});
    static Value declare(const Text& statements, const Text& className = globalClass);
    static Function getFunc(const Text& method);
    static Value getStaticFunc(const Text& className, const Text& member); // Null without such a class.

    // Data as text, in the notation of the language. Reading runs nothing.
    static Text encode(const Value&);
    static Value decode(const Text&);

    static Value _root;
    static Text scriptdir; // The directory of scripts in the package.
    static GenTree::Names globalAPI;
    static Ref<DY> vm; // The global object.
    static std::unordered_map<std::string, Ref<GNode>> treecach; // What was parsed, by its text.

private:
    static GenTree& globals();
    static Value run(const Text& statements, bool isSingle);
    static Value call(const Text& body, Arguments);
};

template <>
Class& classOf<Script>();
