#include "script/parser/GenTree.h"

#include "device/device.h"
#include "object/console.h"
#include "object/statics.h"
#include "script/parser/DY.h"
#include "script/parser/Parser.h"
#include "script/parser/Program.h"
#include "script/parser/Script.h"

REFLECT(GenTree, Object, name, Package, baseClass, readonly(motheds), readonly(fields), toString);

namespace {

Ref<Map> classes = record();
Ref<Map> staticObjects = record();

const Statics statics(Lifetime::Run, [] {
    for (const auto& [name, object] : *staticObjects) // Static objects often hold objects of their own class.
        object.to<Ref<DY>>()->clearFields();
    classes->clear();
    staticObjects->clear();
    ++GenTree::age;
});

Text lastPart(const Text& name) { return name.view().substr(name.view().rfind('.') + 1); }

unsigned nextId = 0;

} // namespace

GenTree::GenTree() : id(++nextId) { }
GenTree::~GenTree() = default;

const Ref<Map>& GenTree::Branch() { return classes; }
DY* GenTree::staticObject(const Key& name) { return staticObjects->get(name).as<DY>(); }

Ref<GenTree> GenTree::create(const Text& source)
{
    const Ref<GenTree> tree = make<GenTree>();
    if (source.isEmpty())
        return tree;
    tree->m_statics = make<GenTree>();
    tree->m_statics->m_API = tree->m_API;
    const Lex lex(source);
    Parser(lex, *tree).source();
    tree->m_statics->name = tree->name;

    const Value former = classes->get(tree->name);
    classes->set(tree->name, tree);
    ++age;
    if (!(tree->name == Script::globalClass))
        Console::write("脚本类:" + tree->name.string() + "解析完成,可以创建其实例了");
    try {
        tree->instance = make<DY>(tree->m_statics, Arguments());
    } catch (...) {
        if (former.isUndefined())
            classes->remove(tree->name);
        else
            classes->set(tree->name, former);
        throw;
    }
    staticObjects->set(tree->name, tree->instance);
    ++age;
    return tree;
}

bool GenTree::hasScript(const Text& name)
{
    if (classes->has(name))
        return true;
    if (!Device::exists() || !Lex::isName(name, true))
        return false;
    const Files& files = Device::current().files();
    const auto path = Files::inside(files.package() + "/" + Script::scriptdir.string(), name.string() + ".sk");
    const auto source = path ? files.read(*path) : std::nullopt;
    if (!source) {
        Console::write(name.string() + "不存在");
        return false;
    }
    Console::write("load==" + name.string());
    constexpr std::string_view mark = "\xEF\xBB\xBF"; // Some editors begin a file with this.
    Script::LoadFromString(Text::fromOutside(std::string_view(*source).substr(source->starts_with(mark) ? 3 : 0)));
    return classes->has(name);
}

Ref<GNode> GenTree::declares(const Lex& lex) { return Parser(lex, *this).declarations(); }

Ref<GNode> GenTree::declare(const Lex& lex)
{
    Parser parser(lex, *this);
    const Ref<GNode> declared = parser.declaration();
    parser.end();
    return declared;
}

Ref<Map> GenTree::motheds() const
{
    const Ref<Map> methods = record();
    for (const std::unique_ptr<Method>& method : m_methods)
        methods->set(Text(method->name), method->node);
    return methods;
}

Ref<Map> GenTree::fields() const
{
    const Ref<Map> fields = record();
    for (const Ref<GNode>& field : m_fields)
        fields->set(field->name(), field);
    return fields;
}

Text GenTree::toString() const
{
    std::string text = "package " + Package.string() + "{\r";
    for (const std::string& import : imports)
        text += "import " + import + ";\r";
    text += "class " + name.string() + "{\r";
    for (const Ref<Map>& members : { fields(), motheds() })
        for (const auto& [name, member] : *members)
            text.append(member.toText().view()).append("\r");
    return text + "}\r}";
}

// Declarations

void GenTree::import(const Text& dottedName)
{
    imports.insert(dottedName.string());
    Value& known = (*m_API)[Key(lastPart(dottedName)).id()];
    const Value found = Script::getDef(dottedName);
    if (known == found)
        return;
    known = found;
    ++age;
}

void GenTree::addField(const Ref<GNode>& node)
{
    if (node->istatic && m_statics)
        return m_statics->addField(node);
    int& place = entry(node->name()).field;
    if (place < 0) {
        place = fieldCount();
        m_fields.push_back(node);
    } else {
        m_fields[place] = node;
    }
    m_fieldProgram = nullptr;
}

void GenTree::addMethod(const Ref<GNode>& node)
{
    if (node->istatic && m_statics)
        return m_statics->addMethod(node);
    const Method*& current = entry(node->word).method;
    for (const std::unique_ptr<Method>& method : m_methods)
        if (method->node == node) {
            current = method.get();
            return;
        }
    Method& method = *m_methods.emplace_back(std::make_unique<Method>());
    method.name = node->word.view();
    method.call = DY::callBound;
    method.parameters = node->childs[0]->childs.size() == 1; // Any other method takes whatever it is given.
    method.node = node;
    current = &method;
}

const GenTree::Method* GenTree::constructor() const
{
    const auto known = m_entries.find(Key(name).id());
    const Method* method = known != m_entries.end() ? known->second.method : nullptr;
    return method && !method->node->istatic ? method : nullptr;
}

std::shared_ptr<Program> GenTree::fieldProgram()
{
    if (!m_fieldProgram)
        m_fieldProgram = std::make_shared<Program>(*this);
    return m_fieldProgram;
}

// Names outside of the class

Value* GenTree::outerPlace(const Key& key) const
{
    for (Names* names : { m_API.get(), &Script::globalAPI })
        if (const auto known = names->find(key.id()); known != names->end() && !known->second.isAbsent())
            return &known->second;
    return nullptr;
}

Value GenTree::outer(const Key& key) const
{
    if (const Value* place = outerPlace(key))
        return *place;
    if (key.text() == "_root")
        return Script::_root;
    if (DY* object = staticObject(key))
        return object;
    return Script::getDef(key.text());
}

Class* GenTree::compiledClass(const Text& name) const
{
    const auto imported = m_API->find(Key(lastPart(name)).id());
    auto* type = imported != m_API->end() ? imported->second.as<Class>() : nullptr;
    return type ? type : Script::getDef(name).as<Class>();
}
