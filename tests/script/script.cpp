#include "script/fixture.h"

#include "object/json.h"

class Facade : public Scripts { };

TEST_F(Facade, EvaluatesLinesOfPeople)
{
    const std::pair<const char*, const char*> cases[] = { // line, result as JSON or error
        { "Math.max(1, 2) + Number.MAX_VALUE * 0", "2" }, { "var hero = {hp: 5}", "null" },
        { "hero.hp += 2; return hero", R"({"hp":7})" }, { "hero.name == undefined", "true" },
        { "hero.pet.name", "null" }, { "[hero.hp, \"a\"]", R"([7,"a"])" }, { "heroo.hp", "nothing is called heroo" },
        { "x = 5", "nothing is called x; var declares it" },
        { "Math.maximum(1, 2)", "[class Math] has no member maximum" },
        { "hero.hp +", "____globalclass语法错误>行号:0,hero.hp +;，单词：;" }
    };
    for (const auto& [line, result] : cases)
        try {
            EXPECT_EQ(writeJson(Script::evaluate(line)), result) << line;
        } catch (const Error& error) {
            EXPECT_STREQ(error.what(), result) << line;
        }
}
