// Cuts a script into its words.

#pragma once

#include "script/parse/Token.h"

#include <vector>

class Lex {
public:
    // With `undot`, a dot may stand inside a name.
    explicit Lex(const Text& source, bool undot = false);

    static bool isName(std::string_view word, bool undot = false);

    std::vector<Token> words;
    Text failure; // What ended the list before the text ended.

private:
    bool isAtEnd() const { return m_position == m_text.size(); }
    char character(std::size_t ahead = 0) const
    {
        return m_position + ahead < m_text.size() ? m_text[m_position + ahead] : '\0';
    }
    std::size_t nameCharacter() const; // The bytes of the one that stands here; 0 for none.
    std::size_t blank() const;
    bool skipComment();
    void readToken();
    void readOperator();
    void readNumber();
    void readName();
    void readText();
    void add(TokenType, std::string_view word, const Value& value);
    void report(const std::string& error) const;
    std::string position() const;
    void stop(const std::string& reason);
    std::string take(bool (*isPart)(char));

    std::string m_text;
    std::vector<Text> m_lines;
    std::size_t m_position = 0;
    int m_line = 0;
    bool m_undot;
};
