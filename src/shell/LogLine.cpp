#include "shell/LogLine.h"

#include "object/class.h"

LogLine::LogLine(Arguments pieces)
{
    for (const Value& piece : pieces) {
        if (!m_text.empty())
            m_text += "  ";
        write(piece);
    }
}

void LogLine::write(const Value& value)
{
    const List* const list = value.as<List>();
    const Map* const map = value.as<Map>();
    if (list || map) {
        constexpr std::size_t deepest = 100;
        if (m_open.size() > deepest || std::ranges::find(m_open, value.object()) != m_open.end()) {
            m_text += "...";
            return;
        }
        m_open.push_back(value.object());
        const char* separator = "";
        m_text += list ? "[" : "{";
        if (list)
            for (const Value& item : list->items) {
                m_text += std::exchange(separator, ", ");
                write(item);
            }
        else
            for (const auto& [key, entry] : *map) {
                m_text += std::exchange(separator, ", ");
                write(key);
                m_text += "::";
                if (key.view().find("密码") == std::string_view::npos)
                    write(entry);
                else
                    m_text += "***"; // Secrets stay out: lines may go into a report.
            }
        m_text += list ? "]" : "}";
        m_open.pop_back();
    } else if (const Class* type = value.as<Class>()) {
        m_text.append("-CLASS::").append(type->name).append("-");
    } else {
        if (value.isObject())
            m_text.append(value.object()->objectClass().name).append("->");
        m_text += value.toText().view();
    }
}
