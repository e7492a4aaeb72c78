#include "drive/prompt.h"

#include "drive/line_editor.h"
#include "object/json.h"
#include "script/parse/Lex.h"
#include "script/parser/Script.h"

#include <ostream>

namespace {

std::string shortly(const Value& value)
{
    constexpr std::size_t most = 70;
    const std::string text = value.isUndefined() ? "undefined" : writeJson(value);
    if (text.size() <= most)
        return text;
    std::string_view rest = text; // The text is cut between two characters.
    while (text.size() - rest.size() < most)
        takeCharacter(rest);
    return text.substr(0, text.size() - rest.size()) + "...";
}

// What can be reached of a value by name: its members and, of a class, the static ones.
void forMembers(const Value& value, const std::function<void(std::string_view name, const Member&)>& visit)
{
    const auto* own = value.as<Class>();
    for (const Class* type = own ? own : value.type(); type; type = type->base)
        for (const Member& member : type->members)
            if (!member.name.empty() && member.isStatic == static_cast<bool>(own))
                visit(member.name, member);
}

bool isOpen(const std::string& text) // Whether a body or a list still waits for its end.
{
    int depth = 0;
    for (const Token& token : Lex(text).words)
        depth
            += token.type == TokenType::LBRACE || token.type == TokenType::LParent || token.type == TokenType::LBRACKET
            ? 1
            : token.type == TokenType::RBRACE || token.type == TokenType::RParent || token.type == TokenType::RBRACKET
            ? -1
            : 0;
    return depth > 0;
}

} // namespace

std::string describe(const Value& value)
{
    if (!value.isObject() || value.as<Map>() || value.as<List>() || value.function())
        return writeJson(value);
    std::string text = value.toText().string(), methods;
    std::set<std::string_view> seen;
    forMembers(value, [&](std::string_view name, const Member& member) {
        if (!seen.insert(name).second)
            return;
        if (member.call) {
            methods.append(" ").append(name).append(
                member.isVariadic ? "(...)" : "(" + std::to_string(member.parameters) + ")");
            return;
        }
        text.append("\n  ").append(name).append(": ");
        try {
            text += shortly(member.get(member.isStatic ? nullptr : value.object()));
        } catch (const std::exception& error) {
            text += error.what();
        }
    });
    if (const auto* script = value.as<DY>()) {
        const Ref<List> fields = script->keys();
        for (const Value& name : *fields)
            text += "\n  " + name.text() + ": " + shortly(value[name]);
        for (const auto& [name, method] : *script->_rootnode()->motheds())
            methods += " " + name.text() + "()";
    }
    return methods.empty() ? text : text + "\n " + methods;
}

std::vector<std::string> Prompt::complete(const std::string& start)
{
    std::set<std::string> ways;
    const std::size_t dot = start.rfind('.');
    const std::string holder = dot == start.npos ? "" : start.substr(0, dot + 1);
    const auto add = [&](std::string_view name) {
        if (name.starts_with(std::string_view(start).substr(holder.size())))
            ways.insert(holder + std::string(name));
    };
    if (holder.empty()) {
        for (const Class* type : Class::all())
            add(type->name);
        const Ref<List> own = Script::vm ? Script::vm->keys() : list();
        for (const Value& name : *own)
            add(name.view());
        Drive::forCommands(add);
        return { ways.begin(), ways.end() };
    }
    try {
        const Value value = Script::evaluate(holder.substr(0, dot));
        forMembers(value, [&](std::string_view name, const Member&) { add(name); });
        const Ref<List> keys = value.object() ? value.object()->keys() : list();
        for (const Value& key : *keys)
            add(key.toText().view());
    } catch (const std::exception&) { // Nothing is there to go on with.
    }
    return { ways.begin(), ways.end() };
}

void Prompt::run()
{
    m_output << "Commands, or anything in the script language. \"help\" shows the commands, Ctrl+D ends.\n";
    while (std::optional<std::string> line = readLine("> ", complete)) {
        while (!Drive::isCommand(*line) && isOpen(*line)) {
            const std::optional<std::string> more = readLine("  ", complete);
            if (!more)
                break;
            *line += "\n" + *more;
        }
        take(*line);
    }
    m_output << "\n";
}

void Prompt::take(const std::string& line)
{
    try {
        if (line == "help")
            m_output << Drive::help;
        else if (Drive::isCommand(line))
            m_drive.line(line);
        else if (line.find_first_not_of(" \t") != line.npos)
            if (const Value value = Script::evaluate(line); !value.isUndefined())
                m_output << describe(value) << "\n";
    } catch (const std::exception& error) {
        m_output << error.what() << "\n";
    }
}
