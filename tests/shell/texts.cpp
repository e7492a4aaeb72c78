#include "shell/Tool_StringBuild.h"

#include <gtest/gtest.h>

TEST(Texts, AreMarkedUpCutAndFiltered)
{
    EXPECT_EQ(Tool_StringBuild::getHTMLText("a<b>&", 0xFF0000), "<FONT SIZE='20'COLOR='#ff0000'>a&lt;b&gt;&</FONT>");
    EXPECT_EQ(Tool_StringBuild::getHTMLText("a", 0xFF00, 12, true), "<FONT SIZE='12'COLOR='#ff00'><b>a</b></FONT>");

    EXPECT_EQ(Tool_StringBuild::on去除空格回车(" 金\t币\r\n　a "), "金币　a");
    EXPECT_EQ(Tool_StringBuild::on仅数字英文("a-金1 Z９"), "a1Z");
    EXPECT_EQ(Tool_StringBuild::on仅数字("a-金1 Z０9"), "19");
    EXPECT_EQ(Tool_StringBuild::on仅英文("a-金1 Z"), "aZ");

    EXPECT_EQ(Tool_StringBuild::getNewSTRBySlip("a.b.", "."), "ab");
    EXPECT_EQ(Tool_StringBuild::getNewSTRBySlip("ab", ""), "ab");
    EXPECT_EQ(Tool_StringBuild::replaceSTR("a.b.", ".", "-"), "a-b-");
    EXPECT_EQ(Tool_StringBuild::replaceSTR("a金b", "", "-"), "a-金-b");
    EXPECT_EQ(Tool_StringBuild::insertInto("金币", "a", 1), "金a币");
    EXPECT_EQ(Tool_StringBuild::insertInto("金币", "a", 9), "金币a");
    EXPECT_EQ(Tool_StringBuild::onInsertF("金币", -1, "a"), "金a币");
}

TEST(Texts, AreCutToAWidthInWhichChineseCountsTwice)
{
    const std::tuple<const char*, int, bool, const char*> cases[]
        = { { "abcdefghij金币", 12, true, "abcdefghij金" }, { "abcdefghij金币", 11, true, "abcdefghij金" },
              { "abcdefghij金币", 11, false, "abcdefghij金" }, { "金币", 3, true, "金币" }, { "金币", 1, false, "金" },
              { "ab", 9, true, "ab" }, { "ab", 0, true, "" }, { "ab", -1, false, "" } };
    for (const auto& [text, limit, countsWide, cut] : cases)
        EXPECT_EQ(Tool_StringBuild::rebuild_by_length(text, limit, countsWide), cut) << text << " " << limit;
}

TEST(Texts, AreSplitAndConverted)
{
    EXPECT_EQ(Tool_StringBuild::getArr_By_split("1,x,3.5", ",", "int")->join("|"), "1|0|3");
    const Ref<List> numbers = Tool_StringBuild::getArr_By_split("1,x,3.5", ",", "Number");
    EXPECT_EQ(numbers->join("|"), "1|NaN|3.5");
    EXPECT_TRUE(numbers->at(0).isNumber());
    EXPECT_TRUE(Tool_StringBuild::getArr_By_split("1,2", ",")->at(0).isText());

    const std::pair<const char*, bool> cases[] = { { "0", true }, { "0.0", false }, { "abc", false }, { "12", true },
        { " -1.5 ", true }, { "0x10", true }, { "", false }, { "-0", false } };
    for (const auto& [text, isNumber] : cases)
        EXPECT_EQ(Tool_StringBuild::isNumberStr(text), isNumber) << text;
    EXPECT_TRUE(Tool_StringBuild::isMathStr(","));
    EXPECT_FALSE(Tool_StringBuild::isMathStr("+-"));
    EXPECT_TRUE(Tool_StringBuild::isEnglishChar("a金"));
    EXPECT_FALSE(Tool_StringBuild::isEnglishChar("金a"));
    EXPECT_FALSE(Tool_StringBuild::isEnglishChar(""));
}

TEST(Texts, CarryWideCharactersAsCodes)
{
    EXPECT_EQ(Tool_StringBuild::get中文替换("a金é"), "a##37329##é");
    EXPECT_EQ(Tool_StringBuild::get中文替换("😀"), "##55357####56832##");
    for (const char* text : { "a金b币", "", "金", "😀!" })
        EXPECT_EQ(Tool_StringBuild::get中文替换(Tool_StringBuild::get中文替换(text), false), text);
    EXPECT_EQ(Tool_StringBuild::get中文替换("a##37329##b##12", false), "a金b##12");
}
