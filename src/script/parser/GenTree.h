// Script classes: what their sources declare, and the registry in which all find them by name.

#pragma once

#include "script/parser/GNode.h"

#include <set>

class DY;
class Lex;

class GenTree final : public Object {
public:
    GenTree();
    ~GenTree() override;

    // Reads and registers a class. Throws on a source that does not parse; then nothing is registered.
    static Ref<GenTree> create(const Text& source);
    static bool hasScript(const Text& name); // Loads it from the script directory when it is there.
    static const Ref<Map>& Branch(); // The classes by name. Who removes one lets the next take its name.
    static DY* staticObject(const Key& name);

    Ref<GNode> declares(const Lex&); // Enters fields and methods; gives the statements to run.
    Ref<GNode> declare(const Lex&); // The same for one declaration or statement.

    Text name;
    Text Package = "";
    Text baseClass; // Null when it extends nothing.
    bool callSuper = false; // The constructor makes the base object itself.
    Ref<DY> instance; // The object that holds the static members.
    std::set<std::string, std::less<>> imports;

    bool hasMethod(const Key& name) { return entry(name).method; }
    Ref<Map> motheds() const; // The methods by name.
    Ref<Map> fields() const;
    Text toString() const;
    Text toText() const override { return toString(); }

    // For the parser
    void import(const Text& dottedName);
    void addField(const Ref<GNode>&);
    void addMethod(const Ref<GNode>&);

    // For running scripts
    struct Method : Member {
        Ref<GNode> node;
        mutable const Program* program = nullptr; // Null until the method has run.
    };
    // A name in this class. It may be declared later, so an entry stays where it is once somebody asked for it.
    struct Entry {
        const Method* method = nullptr;
        int field = -1;

        explicit operator bool() const { return method || field >= 0; }
    };
    Entry& entry(const Key& key) { return m_entries[key.id()]; }
    const Method* constructor() const;
    std::shared_ptr<Program> fieldProgram();
    int fieldCount() const { return static_cast<int>(m_fields.size()); }
    const std::vector<Ref<GNode>>& fieldNodes() const { return m_fields; }

    // Names outside of the class: imports, global names, static objects and compiled classes.
    using Names = std::unordered_map<const void*, Value>;
    Value outer(const Key&) const;
    Value* outerPlace(const Key&) const; // The place of an import or a global name; else null.
    Class* compiledClass(const Text& name) const; // Null when there is none of that name.
    static inline unsigned age = 1; // Grows when such a name may have come to mean something else.

    const unsigned id; // The id is never given twice, unlike an address.

private:
    std::unordered_map<const void*, Entry> m_entries;
    std::vector<Ref<GNode>> m_fields;
    std::vector<std::unique_ptr<Method>> m_methods; // Replaced methods stay, too: they may be running.
    std::shared_ptr<Program> m_fieldProgram;
    std::shared_ptr<Names> m_API = std::make_shared<Names>();
    Ref<GenTree> m_statics; // What is declared static.
};

template <>
Class& classOf<GenTree>();
