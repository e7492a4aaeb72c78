#include "object/text.h"

#include "object/class.h"

#include <cmath>
#include <simdjson.h>

REFLECT(String, Object, readonly(length), charAt, charCodeAt, substr, substring, slice, indexOf, lastIndexOf, replace,
    split, concat, toLowerCase, toUpperCase, toString, fromCharCode);

namespace {

// Texts cut inside a pair of units keep the half, spelt as three bytes of its own.
bool endsWithFirstHalf(std::string_view text)
{
    return text.size() >= 3 && text[text.size() - 3] == '\xED' && (text[text.size() - 2] & 0xF0) == 0xA0;
}

bool startsWithSecondHalf(std::string_view text)
{
    return text.size() >= 3 && text[0] == '\xED' && (text[1] & 0xF0) == 0xB0;
}

std::uint32_t unitsIn(std::string_view text)
{
    std::uint32_t units = 0;
    for (const char letter : text) {
        const auto byte = static_cast<unsigned char>(letter);
        units += (byte < 0x80 || byte >= 0xC0) + (byte >= 0xF0);
    }
    return units;
}

int bytesOf(unsigned char first) { return first < 0x80 ? 1 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4; }

char32_t decode(std::string_view text, std::size_t offset)
{
    const int count = bytesOf(text[offset]);
    char32_t code = count == 1 ? text[offset] : text[offset] & (0x7F >> count);
    for (int index = 1; index < count && offset + index < text.size(); ++index)
        code = code << 6 | (text[offset + index] & 0x3F);
    return code;
}

void append(std::string& text, char32_t code)
{
    if (code < 0x80) {
        text += static_cast<char>(code);
        return;
    }
    const int more = code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
    text += static_cast<char>(((0xF0 << (3 - more)) & 0xFF) | (code >> (6 * more)));
    for (int index = more - 1; index >= 0; --index)
        text += static_cast<char>(0x80 | ((code >> (6 * index)) & 0x3F));
}

} // namespace

Ref<String> String::of(std::string_view first, std::string_view second)
{
    const std::size_t size = first.size() + second.size();
    if (size >= unknown)
        throw Error("a text of " + std::to_string(size) + " bytes is too long");
    void* place = ::operator new(sizeof(String) + size);
    const Ref<String> string = Ref<String>::adopt(new (place) String(static_cast<std::uint32_t>(size)));
    static_cast<Object&>(*string).enter(classOf<String>());
    char* characters = reinterpret_cast<char*>(string.get() + 1);
    std::copy(first.begin(), first.end(), characters);
    std::copy(second.begin(), second.end(), characters + first.size());
    return string;
}

std::uint32_t String::length() const
{
    if (m_length == unknown)
        m_length = unitsIn(view());
    return m_length;
}

std::uint32_t String::hash() const
{
    if (!m_hash)
        m_hash = static_cast<std::uint32_t>(std::hash<std::string_view>()(view())) | 1;
    return m_hash;
}

std::uint32_t String::offsetOf(std::uint32_t unit, bool& isInsidePair) const
{
    isInsidePair = false;
    if (length() == m_size)
        return std::min(unit, m_size);
    if (unit >= length())
        return m_size;
    const std::string_view text = view();
    std::uint32_t at = unit >= m_lastUnit ? m_lastUnit : 0;
    std::uint32_t offset = unit >= m_lastUnit ? m_lastOffset : 0;
    while (at < unit && offset < m_size) {
        const int bytes = bytesOf(text[offset]);
        const std::uint32_t units = bytes == 4 ? 2 : 1;
        if (at + units > unit) {
            isInsidePair = true;
            break;
        }
        at += units;
        offset += bytes;
    }
    m_lastUnit = at;
    m_lastOffset = std::min(offset, m_size);
    return m_lastOffset;
}

Text Text::joined(std::string_view first, std::string_view second)
{
    if (endsWithFirstHalf(first) && startsWithSecondHalf(second)) {
        const char32_t high = decode(first, first.size() - 3), low = decode(second, 0);
        std::string text(first.substr(0, first.size() - 3));
        append(text, 0x10000 + ((high - 0xD800) << 10) + (low - 0xDC00));
        return Text(String::of(text, second.substr(3)));
    }
    return Text(String::of(first, second));
}

int Text::unitAt(int index) const
{
    if (index < 0 || index >= length())
        return -1;
    bool isInsidePair = false;
    const std::uint32_t offset = m_string->offsetOf(index, isInsidePair);
    const char32_t code = decode(view(), offset);
    if (code < 0x10000)
        return static_cast<int>(code);
    return static_cast<int>(isInsidePair ? 0xDC00 + ((code - 0x10000) & 0x3FF) : 0xD800 + ((code - 0x10000) >> 10));
}

Text Text::substring(int from, int to) const
{
    const int count = length();
    from = std::clamp(from, 0, count);
    to = std::clamp(to, 0, count);
    if (from > to)
        std::swap(from, to);
    if (from == 0 && to == count)
        return m_string ? *this : Text("");
    bool cutsFirst = false, cutsLast = false;
    const std::uint32_t begin = m_string->offsetOf(from, cutsFirst);
    const std::uint32_t end = m_string->offsetOf(to, cutsLast);
    if (!cutsFirst && !cutsLast)
        return view().substr(begin, end - begin);
    std::string text;
    if (cutsFirst && from < to)
        append(text, unitAt(from));
    const std::uint32_t wholeFrom = begin + (cutsFirst ? 4 : 0);
    if (end > wholeFrom)
        text += view().substr(wholeFrom, end - wholeFrom);
    if (cutsLast && to - 1 > from - !cutsFirst)
        append(text, unitAt(to - 1));
    return text;
}

Text Text::slice(int from, int to) const
{
    const int count = length();
    from = from < 0 ? std::max(0, from + count) : from;
    to = to < 0 ? std::max(0, to + count) : to;
    return from < to ? substring(from, to) : Text("");
}

int Text::indexOf(std::string_view part, int from) const
{
    if (!m_string)
        return -1;
    bool isInsidePair = false;
    const std::size_t found = view().find(part, m_string->offsetOf(std::max(from, 0), isInsidePair));
    return found == std::string_view::npos ? -1 : static_cast<int>(unitsIn(view().substr(0, found)));
}

int Text::lastIndexOf(std::string_view part, int from) const
{
    if (!m_string || from < 0)
        return -1;
    bool isInsidePair = false;
    const std::size_t found = view().rfind(part, m_string->offsetOf(from, isInsidePair));
    return found == std::string_view::npos ? -1 : static_cast<int>(unitsIn(view().substr(0, found)));
}

Text Text::replaced(std::string_view part, std::string_view by) const
{
    if (part.empty() || !contains(part))
        return *this;
    std::string text;
    std::string_view rest = view();
    for (std::size_t at = rest.find(part); at != rest.npos; at = rest.find(part)) {
        text.append(rest.substr(0, at)).append(by);
        rest.remove_prefix(at + part.size());
    }
    return text.append(rest);
}

Text Text::trimmed() const { return m_string ? Text(trim(view())) : Text(); }

Text Text::toLower() const
{
    std::string text = string();
    for (char& letter : text)
        if (letter >= 'A' && letter <= 'Z')
            letter += 'a' - 'A';
    return m_string ? text : Text();
}

Text Text::toUpper() const
{
    std::string text = string();
    for (char& letter : text)
        if (letter >= 'a' && letter <= 'z')
            letter -= 'a' - 'A';
    return m_string ? text : Text();
}

Text Text::fromUnits(std::u16string_view units)
{
    std::string text;
    for (std::size_t index = 0; index < units.size(); ++index) {
        char32_t code = units[index];
        if ((code & 0xFC00) == 0xD800 && index + 1 < units.size() && (units[index + 1] & 0xFC00) == 0xDC00)
            code = 0x10000 + ((code - 0xD800) << 10) + (units[++index] - 0xDC00);
        append(text, code);
    }
    return text;
}

Text String::fromCharCode(Arguments units)
{
    Text text = "";
    for (const Value& unit : units) {
        std::string one;
        append(one, static_cast<char32_t>(unit.integer() & 0xFFFF));
        text += Text(one); // Joining texts also joins the halves of a pair.
    }
    return text;
}

Text Text::fromOutside(std::string_view bytes)
{
    if (simdjson::validate_utf8(bytes.data(), bytes.size()))
        return bytes;
    std::string text;
    while (!bytes.empty()) {
        const int count = bytesOf(bytes[0]);
        const bool canBegin = (bytes[0] & 0xC0) != 0x80 && static_cast<unsigned char>(bytes[0]) < 0xF8;
        bool isWhole = canBegin && bytes.size() >= static_cast<std::size_t>(count);
        for (int index = 1; isWhole && index < count; ++index)
            isWhole = (bytes[index] & 0xC0) == 0x80;
        const char32_t code = isWhole ? decode(bytes, 0) : 0;
        isWhole = isWhole && code <= 0x10FFFF
            && code >= (count == 1  ? 0u
                       : count == 2 ? 0x80u
                       : count == 3 ? 0x800u
                                    : 0x10000u);
        text += isWhole ? bytes.substr(0, count) : "\uFFFD";
        bytes.remove_prefix(isWhole ? count : 1);
    }
    return text;
}

std::u16string Text::units() const
{
    std::u16string units;
    for (std::string_view rest = view(); !rest.empty();) {
        const char32_t code = takeCharacter(rest);
        if (code >= 0x10000) {
            units += static_cast<char16_t>(0xD800 + ((code - 0x10000) >> 10));
            units += static_cast<char16_t>(0xDC00 + ((code - 0x10000) & 0x3FF));
        } else {
            units += static_cast<char16_t>(code);
        }
    }
    return units;
}

std::string_view trim(std::string_view text)
{
    constexpr std::string_view blanks = " \t\n\r\v\f";
    const std::size_t first = text.find_first_not_of(blanks);
    return first == text.npos ? std::string_view() : text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

char32_t takeCharacter(std::string_view& text)
{
    const char32_t code = decode(text, 0);
    text.remove_prefix(std::min<std::size_t>(bytesOf(text[0]), text.size()));
    return code;
}

int compareTexts(std::string_view a, std::string_view b)
{
    const std::size_t common = std::min(a.size(), b.size());
    for (std::size_t index = 0; index < common; ++index) {
        const auto left = static_cast<unsigned char>(a[index]), right = static_cast<unsigned char>(b[index]);
        if (left == right)
            continue;
        // Pairs of units, which begin with F0 here, stand before the units from E000 on.
        const bool leftPair = left >= 0xF0, rightPair = right >= 0xF0;
        if (leftPair != rightPair && (leftPair ? right : left) >= 0xEE)
            return leftPair ? -1 : 1;
        return left < right ? -1 : 1;
    }
    return a.size() == b.size() ? 0 : a.size() < b.size() ? -1 : 1;
}

Text String::toText() const { return Text(Ref<String>(const_cast<String*>(this))); }
Text String::toString() const { return toText(); }
Text String::charAt(int index) const { return toText().charAt(index); }
Text String::substring(int from, int to) const { return toText().substring(from, to); }
Text String::slice(int from, int to) const { return toText().slice(from, to); }
int String::indexOf(const Text& part, int from) const { return toText().indexOf(part, from); }
int String::lastIndexOf(const Text& part, int from) const { return toText().lastIndexOf(part, from); }
Text String::toLowerCase() const { return toText().toLower(); }
Text String::toUpperCase() const { return toText().toUpper(); }

double String::charCodeAt(int index) const
{
    const int unit = toText().unitAt(index);
    return unit < 0 ? NAN : unit;
}

Text String::substr(int from, int count) const
{
    const int size = static_cast<int>(length());
    from = std::clamp(from < 0 ? from + size : from, 0, size);
    return count <= 0 ? Text("") : toText().substring(from, from + std::min(count, size - from));
}

Text String::replace(const Text& part, const Text& by) const
{
    const std::size_t at = view().find(part.view());
    if (at == std::string_view::npos)
        return toText();
    return std::string(view().substr(0, at)).append(by.view()).append(view().substr(at + part.view().size()));
}

Ref<List> String::split(const Text& separator, int most) const
{
    const Ref<List> parts = list();
    if (separator.isEmpty()) {
        if (!separator)
            parts->add(toText());
        for (int index = 0; separator && index < static_cast<int>(length()) && parts->length() < most; ++index)
            parts->add(charAt(index));
        return parts;
    }
    std::string_view rest = view();
    while (parts->length() < most) {
        const std::size_t at = rest.find(separator.view());
        parts->add(rest.substr(0, at));
        if (at == rest.npos)
            break;
        rest.remove_prefix(at + separator.view().size());
    }
    return parts;
}

Text String::concat(Arguments others) const
{
    Text text = toText();
    for (const Value& other : others)
        text = text + other.toText();
    return text;
}
