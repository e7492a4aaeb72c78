#include "script/parse/Lex.h"

#include "script/fixture.h"

class Lexer : public Scripts {
protected:
    // "a:ident 1:constant", with what a literal stands for in place of its word.
    static std::string words(const Text& source, bool undot = false)
    {
        static const std::map<TokenType, const char*> names
            = { { TokenType::ident, "name" }, { TokenType::constant, "is" }, { TokenType::Assign, "Assign" },
                  { TokenType::MOP, "MOP" }, { TokenType::LOP, "LOP" }, { TokenType::COP, "COP" },
                  { TokenType::INCREMENT, "INCREMENT" }, { TokenType::DOT, "DOT" }, { TokenType::Colon, "Colon" } };
        std::string all;
        for (const Token& token : Lex(source, undot).words) {
            const auto name = names.find(token.type);
            all += (all.empty() ? "" : " ") + token.value.toText().string() + ":"
                + (name != names.end() ? name->second : "word");
        }
        return all;
    }
};

TEST_F(Lexer, CutsTextsIntoWords)
{
    const std::pair<const char*, const char*> cases[] = { { "a+=1", "a:name +=:Assign 1:is" },
        { "a++", "a:name ++:INCREMENT" }, { "a-1", "a:name -:MOP 1:is" }, { "x>>=2", "x:name >>:MOP =:Assign 2:is" },
        { "a===b", "a:name ==:COP =:Assign b:name" }, { "0x1F #1f 0X1F", "31:is 31:is 0:is X1F:name" },
        { "#1FFFFFFFF", "4294967295:is" }, { "12_34 3.14 1.2.3 1e5", "12_34:name 3.14:is NaN:is 1:is e5:name" },
        { R"('it\'s')", R"(it\'s:is)" }, { R"("a\"\n\u0041")", "a\"\n\\u0041:is" }, { "a/b", "a:name /:MOP b:name" },
        { "a//b", "a:name" }, { "数量 = 1", "数量:name =:Assign 1:is" },
        { "true null undefined this each is", "true:is null:is undefined:name this:name each:word is:COP" },
        { "a.b:1", "a:name .:DOT b:name ::Colon 1:is" }, { "a\u3000\u00A0b/* x */c", "a:name b:name c:name" },
        { "", "" } };
    for (const auto& [source, expected] : cases)
        EXPECT_EQ(words(source), expected) << source;
    EXPECT_EQ(words("a.b:1 .c", true), "a.b:name ::Colon 1:is .:DOT c:name");
    EXPECT_EQ(words("a.:1", true), "::Colon 1:is");
    EXPECT_TRUE(hasLogged("ID不允许后后缀"));
}

TEST_F(Lexer, CountsLines)
{
    const Lex lex("a // one\r\n/* two\nthree */ b \"x\ny\" c\rd");
    ASSERT_EQ(lex.words.size(), 5u);
    const int lines[] = { 0, 2, 2, 2, 3 }; // A break inside a text does not count.
    for (int index = 0; index < 5; ++index)
        EXPECT_EQ(lex.words[index].line, lines[index]) << index;
    EXPECT_EQ(lex.words[1].getLine(), "three */ b \"x");
    std::string comments;
    for (int index = 0; index < 5000; ++index)
        comments += "// one more\n";
    EXPECT_EQ(Lex(comments + "a").words.size(), 1u);
}

TEST_F(Lexer, EndsWhereItUnderstandsNothing)
{
    for (const char* source : { "a ? b : c", "a ~b", "a \"open", "a \"open\\", "a \\ b", "a ， b" }) {
        log.clear();
        const Lex lex(source);
        EXPECT_EQ(lex.words.size(), 1u) << source;
        EXPECT_TRUE(lex.failure) << source;
        EXPECT_TRUE(log.starts_with("词法分析" + std::string(source) + "词法分析出错:")) << log;
    }
    EXPECT_FALSE(Lex("a /* open").failure);
    EXPECT_TRUE(hasLogged("Multi-line comment not closed"));
}
