// Texts: immutable UTF-8, shared by their copies, measured in UTF-16 units as data, scripts and server count them.

#pragma once

#include "object/object.h"

#include <cstring>
#include <string>
#include <string_view>

// The characters behind a text. As an object it offers the members that scripts call on texts.
class String final : public Object {
public:
    static Ref<String> of(std::string_view first, std::string_view second = {});

    std::string_view view() const { return { reinterpret_cast<const char*>(this + 1), m_size }; }
    std::uint32_t length() const;
    std::uint32_t hash() const;

    Text charAt(int index) const;
    double charCodeAt(int index) const; // NaN outside the text.
    Text substr(int from, int count = 0x7fffffff) const;
    Text substring(int from, int to = 0x7fffffff) const;
    Text slice(int from, int to = 0x7fffffff) const;
    int indexOf(const Text& part, int from = 0) const;
    int lastIndexOf(const Text& part, int from = 0x7fffffff) const;
    Text replace(const Text& part, const Text& by) const; // The first occurrence.
    Ref<List> split(const Text& separator, int most = 0x7fffffff) const;
    Text concat(Arguments) const;
    Text toLowerCase() const;
    Text toUpperCase() const;
    Text toString() const;
    Text toText() const override;
    static Text fromCharCode(Arguments units);

private:
    friend class Key;
    friend class Text;

    explicit String(std::uint32_t size) : m_size(size) { }
    std::uint32_t offsetOf(std::uint32_t unit, bool& isInsidePair) const;

    static constexpr std::uint32_t unknown = ~0u;

    std::uint32_t m_size;
    mutable std::uint32_t m_length = unknown;
    mutable std::uint32_t m_lastUnit = 0; // The place last asked for, so that a loop over the text stays linear.
    mutable std::uint32_t m_lastOffset = 0;
    mutable std::uint32_t m_hash = 0;
    mutable const Text* m_key = nullptr; // What the name with these characters goes by, once one was made.
};

// Null is not "". Positions beyond an end are moved to it.
class Text {
public:
    Text() = default;
    Text(std::nullptr_t) { }
    Text(std::string_view text) : m_string(String::of(text)) { }
    Text(const char* text) : Text(text ? Text(std::string_view(text)) : Text()) { }
    Text(const std::string& text) : Text(std::string_view(text)) { }
    explicit Text(Ref<String> string) : m_string(std::move(string)) { }

    explicit operator bool() const { return static_cast<bool>(m_string); }
    bool isEmpty() const { return !m_string || m_string->view().empty(); }
    std::string_view view() const { return m_string ? m_string->view() : std::string_view(); }
    operator std::string_view() const { return view(); }
    std::string string() const { return std::string(view()); }
    const Ref<String>& characters() const { return m_string; }

    int length() const { return m_string ? static_cast<int>(m_string->length()) : 0; }
    int unitAt(int index) const; // -1 outside the text.
    Text charAt(int index) const { return substring(index, index + 1); }
    Text substring(int from, int to = 0x7fffffff) const; // Exchanges the ends when they are the wrong way round.
    Text slice(int from, int to = 0x7fffffff) const; // Negative positions count from the end.
    int indexOf(std::string_view part, int from = 0) const;
    int lastIndexOf(std::string_view part, int from = 0x7fffffff) const;
    bool contains(std::string_view part) const { return view().find(part) != std::string_view::npos; }
    bool startsWith(std::string_view part) const { return view().starts_with(part); }
    bool endsWith(std::string_view part) const { return view().ends_with(part); }
    Text replaced(std::string_view part, std::string_view by) const; // Replaces every occurrence.
    Text trimmed() const;
    Text toLower() const;
    Text toUpper() const;

    friend bool operator==(const Text& a, const Text& b)
    {
        return a.m_string == b.m_string || (a.m_string && b.m_string && a.view() == b.view());
    }
    friend bool operator==(const Text& a, std::string_view b) { return a.m_string && a.view() == b; }
    friend bool operator==(const Text& a, const char* b) { return b ? a == std::string_view(b) : !a.m_string; }
    friend bool operator==(const Text& a, const std::string& b) { return a == std::string_view(b); }
    friend Text operator+(const Text& a, const Text& b) { return joined(a.view(), b.view()); }
    friend Text operator+(const Text& a, const char* b) { return joined(a.view(), b); }
    friend Text operator+(const char* a, const Text& b) { return joined(a, b.view()); }
    Text& operator+=(std::string_view other) { return *this = joined(view(), other); }

    static Text fromOutside(std::string_view bytes); // What is not UTF-8 becomes U+FFFD. Halves of pairs stay.
    static Text fromUnits(std::u16string_view);
    std::u16string units() const;

private:
    static Text joined(std::string_view, std::string_view);

    Ref<String> m_string;
};

std::string_view trim(std::string_view); // The text without the blanks and line breaks around it.

// Cuts the first character off a text that is not empty.
char32_t takeCharacter(std::string_view& text);

// The order of UTF-16 units: negative, 0 or positive.
int compareTexts(std::string_view, std::string_view);
