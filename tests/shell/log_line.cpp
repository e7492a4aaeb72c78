#include "object/class.h"
#include "shell/LogLine.h"

#include <gtest/gtest.h>

TEST(LogLine, ShowsValuesAsADeveloperReadsThem)
{
    const Ref<List> endless = list({ 1 });
    endless->add(endless);
    const struct {
        std::vector<Value> pieces;
        const char* line;
    } cases[] = {
        { { "a", "", list({ 1, record({ { "k", list({ true, nullptr }) } }) }) }, "a    [1, {k::[true, null]}]" },
        { { "", "b" }, "b" },
        { { 5.0, 0.5, undefined }, "5  0.5  undefined" },
        { { dictionary({ { 1, "x" }, { "two", list() } }) }, "{1::x, two::[]}" },
        { { Value(&classOf<Object>()) }, "-CLASS::Object-" },
        { { endless }, "[1, ...]" },
        { { record({ { "账号", "a" }, { "密码", "b" } }) }, "{账号::a, 密码::***}" },
    };
    for (const auto& [pieces, line] : cases)
        EXPECT_EQ(Text(LogLine({ pieces.data(), pieces.size() })), line);
    endless->items.clear();
}
