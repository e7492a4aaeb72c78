#include "script/parse/Lex.h"

#include "object/console.h"
#include "object/numbers.h"

namespace {

bool isDigit(char letter) { return letter >= '0' && letter <= '9'; }
bool isHexadecimal(char letter)
{
    return isDigit(letter) || (letter >= 'a' && letter <= 'f') || (letter >= 'A' && letter <= 'F');
}

bool isNameCharacter(char32_t code, bool undot)
{
    return (code >= 'a' && code <= 'z') || (code >= 'A' && code <= 'Z') || code == '_'
        || (code >= 0x4E00 && code <= 0x9FA5) || (undot && code == '.');
}

Text withPlainBreaks(const Text& source) { return source.replaced("\r\n", "\n").replaced("\r", "\n"); }

} // namespace

Lex::Lex(const Text& source, bool undot) : m_text(withPlainBreaks(source).string()), m_undot(undot)
{
    for (std::size_t start = 0, end = 0; end != m_text.npos; start = end + 1) {
        end = m_text.find('\n', start);
        m_lines.push_back(m_text.substr(start, end - start));
    }
    while (!isAtEnd())
        readToken();
}

bool Lex::isName(std::string_view word, bool undot)
{
    if (word.empty() || isDigit(word[0]) || word[0] == '.' || word.ends_with('.') || Token::iskeyword(word)
        || word == "true" || word == "false" || word == "null")
        return false;
    while (!word.empty())
        if (const char32_t code = takeCharacter(word); !isNameCharacter(code, undot) && !(code >= '0' && code <= '9'))
            return false;
    return true;
}

std::size_t Lex::nameCharacter() const
{
    if (isAtEnd())
        return 0;
    std::string_view rest = std::string_view(m_text).substr(m_position);
    const std::size_t size = rest.size();
    return isNameCharacter(takeCharacter(rest), m_undot) ? size - rest.size() : 0;
}

std::size_t Lex::blank() const
{
    const std::string_view rest = std::string_view(m_text).substr(m_position);
    if (const char letter = character(); letter == ' ' || letter == '\t' || letter == '\n')
        return 1;
    return rest.starts_with("\u00A0") ? 2 : rest.starts_with("\u3000") ? 3 : 0;
}

bool Lex::skipComment()
{
    if (character() != '/' || (character(1) != '/' && character(1) != '*'))
        return false;
    const bool isLine = character(1) == '/';
    const std::size_t end = m_text.find(isLine ? "\n" : "*/", m_position + 2);
    if (!isLine) {
        for (std::size_t at = m_position; at < std::min(end, m_text.size()); ++at)
            m_line += m_text[at] == '\n';
        if (end == m_text.npos)
            report("Multi-line comment not closed");
    }
    m_position = end == m_text.npos ? m_text.size() : end + (isLine ? 0 : 2);
    return true;
}

void Lex::readToken()
{
    if (const std::size_t bytes = blank()) {
        m_line += character() == '\n';
        m_position += bytes;
    } else if (skipComment()) {
        return;
    } else if (character() == '"' || character() == '\'') {
        readText();
    } else if (isDigit(character()) || character() == '#') {
        readNumber();
    } else if (character() != '.' && nameCharacter()) {
        readName();
    } else {
        readOperator();
    }
}

void Lex::readOperator()
{
    constexpr std::pair<std::string_view, TokenType> operators[] = { { "+=", TokenType::Assign },
        { "-=", TokenType::Assign }, { "*=", TokenType::Assign }, { "/=", TokenType::Assign },
        { "%=", TokenType::Assign }, { "++", TokenType::INCREMENT }, { "--", TokenType::INCREMENT },
        { "&&", TokenType::LOP }, { "||", TokenType::LOP }, { "!=", TokenType::COP }, { "==", TokenType::COP },
        { ">=", TokenType::COP }, { "<=", TokenType::COP }, { ">>", TokenType::MOP }, { "<<", TokenType::MOP },
        { "+", TokenType::MOP }, { "-", TokenType::MOP }, { "*", TokenType::MOP }, { "/", TokenType::MOP },
        { "%", TokenType::MOP }, { "&", TokenType::MOP }, { "|", TokenType::MOP }, { "!", TokenType::LOPNot },
        { "=", TokenType::Assign }, { ">", TokenType::COP }, { "<", TokenType::COP }, { "{", TokenType::LBRACE },
        { "}", TokenType::RBRACE }, { "(", TokenType::LParent }, { ")", TokenType::RParent }, { ".", TokenType::DOT },
        { ";", TokenType::Semicolon }, { ",", TokenType::COMMA }, { "[", TokenType::LBRACKET },
        { "]", TokenType::RBRACKET }, { ":", TokenType::Colon } };
    std::string_view rest = std::string_view(m_text).substr(m_position);
    for (const auto& [word, type] : operators)
        if (rest.starts_with(word)) {
            m_position += word.size();
            return add(type, word, word);
        }
    takeCharacter(rest);
    report(position() + "Unexpected " + std::string(rest) + " encountered");
    stop("Unexpected " + m_text.substr(m_position, m_text.size() - m_position - rest.size()));
}

std::string Lex::take(bool (*isPart)(char))
{
    const std::size_t start = m_position;
    while (!isAtEnd() && isPart(character()))
        ++m_position;
    return m_text.substr(start, m_position - start);
}

void Lex::readNumber()
{
    if (character() == '#' || (character() == '0' && character(1) == 'x')) {
        m_position += character() == '#' ? 1 : 2;
        const std::string digits = take(isHexadecimal);
        std::uint32_t number = 0;
        for (const char digit : digits)
            number = number * 16 + static_cast<std::uint32_t>(leadingInteger({ &digit, 1 }, 16));
        return add(TokenType::constant, digits, number);
    }
    const std::string digits = take([](char letter) { return isDigit(letter) || letter == '.' || letter == '_'; });
    if (digits.find('_') != digits.npos)
        add(TokenType::ident, digits, digits);
    else
        add(TokenType::constant, digits, stringToNumber(digits));
}

void Lex::readName()
{
    const std::size_t start = m_position;
    while (const std::size_t bytes = isDigit(character()) ? 1 : nameCharacter())
        m_position += bytes;
    const std::string word = m_text.substr(start, m_position - start);
    if (word.ends_with('.'))
        return report("ID不允许后后缀");
    if (word == "true" || word == "false")
        return add(TokenType::constant, word, word == "true");
    if (word == "null")
        return add(TokenType::constant, word, nullptr);
    add(Token::typeOf(word), word, word);
}

void Lex::readText()
{
    const char quote = character();
    std::string text;
    for (++m_position; !isAtEnd() && character() != quote; ++m_position) {
        if (character() != '\\') {
            text += character();
            continue;
        }
        ++m_position;
        constexpr std::string_view escapes = "\"/\\bfnrt", meanings = "\"/\\\b\f\n\r\t";
        const std::size_t known = isAtEnd() ? escapes.npos : escapes.find(character());
        if (known != escapes.npos)
            text += meanings[known];
        else if (!isAtEnd())
            text.append(1, '\\').append(1, character());
        else
            break;
    }
    if (isAtEnd()) {
        report("Unterminated string literal");
        return stop("Unterminated string literal");
    }
    ++m_position;
    add(TokenType::constant, text, text);
}

void Lex::add(TokenType type, std::string_view word, const Value& value)
{
    words.push_back({ type, word, value, m_line, m_lines[m_line], static_cast<int>(words.size()) });
}

void Lex::report(const std::string& error) const
{
    Console::write("词法分析" + m_lines[m_line].string() + "词法分析出错:" + error + "当前位置=" + position());
}

std::string Lex::position() const
{
    return std::to_string(Text(std::string_view(m_text).substr(0, m_position)).length() + 1);
}

// Ends the reading at a fault: a text that went on behind it would run as something else than was written.
void Lex::stop(const std::string& reason)
{
    failure = "行号:" + std::to_string(m_line) + "," + m_lines[m_line] + "，" + reason;
    m_position = m_text.size();
}
