#include "script/parse/Token.h"

#include <algorithm>

namespace {

template <class T>
using Entry = std::pair<std::string_view, T>;

constexpr Entry<TokenType> keywords[] = { { "static", TokenType::keystatic }, { "as", TokenType::COP },
    { "is", TokenType::COP }, { "instanceof", TokenType::COP }, { "extends", TokenType::keyextends },
    { "in", TokenType::COP }, { "package", TokenType::keypackage }, { "for", TokenType::keyfor },
    { "var", TokenType::keyvar }, { "new", TokenType::keynew }, { "class", TokenType::keyclass },
    { "function", TokenType::keyfunction }, { "if", TokenType::keyif }, { "else", TokenType::keyelse },
    { "while", TokenType::keywhile }, { "return", TokenType::keyreturn }, { "import", TokenType::keyimport },
    { "public", TokenType::keypublic }, { "private", TokenType::keyprivate }, { "protected", TokenType::keyprotected },
    { "switch", TokenType::keyswitch }, { "case", TokenType::keycase }, { "break", TokenType::keybreak },
    { "continue", TokenType::keycontinue }, { "default", TokenType::keydefault }, { "try", TokenType::keytry },
    { "catch", TokenType::keycatch }, { "finally", TokenType::keyfinally }, { "each", TokenType::keyeach } };

constexpr Entry<const char*> punctuation[]
    = { { "(", "LParent" }, { ")", "RParent" }, { "{", "LBRACE" }, { "}", "RBRACE" }, { "[", "LBRACKET" },
          { "]", "RBRACKET" }, { ".", "DOT" }, { ",", "COMMA" }, { ";", "Semicolon" }, { ":", "Colon" } };

template <class Table>
auto find(const Table& table, std::string_view word)
{
    return std::find_if(std::begin(table), std::end(table), [&](const auto& entry) { return entry.first == word; });
}

} // namespace

bool Token::iskeyword(std::string_view word) { return find(keywords, word) != std::end(keywords); }

TokenType Token::typeOf(std::string_view word)
{
    const auto known = find(keywords, word);
    return known != std::end(keywords) ? known->second : TokenType::ident;
}

Text Token::getTypeName(std::string_view word)
{
    return iskeyword(word) ? "TokenType.key" + Text(word) : "TokenType." + getDec(word);
}

Text Token::getDec(std::string_view word)
{
    const auto known = find(punctuation, word);
    return known != std::end(punctuation) ? Text(known->second) : Text(word);
}
