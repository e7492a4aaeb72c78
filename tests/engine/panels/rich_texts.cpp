#include "assets/loaded_assets.h"
#include "engine/assets/QAssetManager.h"
#include "engine/movie/QTextField.h"
#include "engine/panels/HtmlImg.h"
#include "engine/panels/HtmlPage.h"
#include "engine/panels/HtmlPageGpu.h"
#include "object/random.h"
#include "object/serial.h"

namespace {

struct RichTexts : LoadedAssets {
    // The text's pages for a box, with letters of 20. A line takes 20, and 10 lie between two.
    static Ref<List> cut(const Text& text, double width = 100, double height = 80)
    {
        return make<HtmlPage>()->getTextFieldPageArr(text, width, height, 20);
    }
    static std::string pages(const Text& text, double width = 100, double height = 80)
    {
        const Ref<List> all = cut(text, width, height);
        return all ? all->join("|").string() : "none";
    }
    // How the text lies when it is shown: each piece's text or size, and its place.
    static std::string places(const Text& text, double width = 100)
    {
        const Ref<HtmlPageGpu> page = make<HtmlPageGpu>();
        page->show(text, width, 1000, 20);
        page->showPage(0);
        std::string all;
        for (const Ref<DisplayObject>& piece : page->children()) {
            const auto* words = dynamic_cast<const TextField*>(piece.get());
            all += (words ? words->text().string() : Value(piece->width()).toText().string()) + "@"
                + std::to_string(std::lround(piece->x())) + "," + std::to_string(std::lround(piece->y())) + " ";
        }
        return all;
    }
};

} // namespace

TEST_F(RichTexts, AreCutWhereALineEnds)
{
    struct Case {
        const char* text;
        const char* pages;
    };
    for (const auto& [text, expected] : {
             Case{ "", "none" },
             Case{ "<br/><next/> ", "none" },
             Case{ "一二三四五六", "一二三四五六" },
             Case{ "一二三四五六七八九十一二三四五六七八", "一二三四五六七八九十一二三四五|六七八" },
             Case{ "<b>一二三四五六七八九十<i>一二三四五六七八</i></b>",
                 "<b>一二三四五六七八九十<i>一二三四五</i></b>|<b><i>六七八</i></b>" },
             Case{ "a <b>b<b>c</b></b>", "a<b>bc</b>" },
             Case{ "一<next/>二<next/><next/>三", "一|二|三" },
             Case{ "<text>一二三四五六七八九十一二三四五六<br/>七</text>",
                 "<text>一二三四五六七八九十一二三</text>|<text start=\"false\">四五六<br/>七</text>" },
             Case{ "<p align='center'>一</p><p></p>二<p>三</p>四", "<p align=\"center\">一</p>二<p>三</p>|四" },
             Case{ "1 < 2 & <b>3", "1 &lt; 2 &amp; &lt;b&gt;3" },
             Case{ "</div><div>x", "&lt;/div&gt;&lt;div&gt;x" },
             Case{ "<font color='0xff8800' size='30'>大</font>", "<font color=\"#ff8800\" size=\"30\">大</font>" },
             Case{ "一<img src='a\\b.qmc' mcName='fire' width='50%'/>",
                 "一<img src=\"a/b.qmc\" mcName=\"fire\" width=\"50\" height=\"20\"/>" },
         })
        EXPECT_EQ(pages(text), expected) << text;
}

TEST_F(RichTexts, LieAsTheirElementsSay)
{
    struct Case {
        const char* text;
        const char* places;
    };
    for (const auto& [text, expected] : {
             Case{ "一二三四五六", "一二三四五@0,-2 六@0,28 " },
             Case{ "<text>一二三四</text>", "一二三@40,-2 四@0,28 " },
             Case{ "<p align='right' indent='20'>一</p><p align='center'>二</p>", "一@80,-2 二@40,28 " },
             Case{ "一<br/><br/>二", "一@0,-2 二@0,58 " },
             Case{ "一二三四<b>五六</b>七", "一二三四@0,-2 五@80,-2 六@0,28 七@20,28 " },
             Case{ "一二三四 hello", "一二三四@0,-2 hello@0,28 " },
             Case{ "一二三四<b>五</b>！”六", "一二三四@0,-2 五@80,-2 ！”@100,-2 六@0,28 " },
             Case{ "一<img width='40' height='50'/>二", "一@0,28 40@20,0 二@60,28 " },
             Case{ "<p valign='top'>一<img width='40' height='50'/></p>", "一@0,-2 40@20,0 " },
             Case{ "一<img width='5000' height='10'/>", "一@0,-2 100@0,30 " },
         })
        EXPECT_EQ(places(text), expected) << text;
}

// A page lies as it lay in the whole, and all words are there.
TEST_F(RichTexts, FitTheirPagesWhateverTheyHold)
{
    const char* const parts[] = { "一二三四五六七八", "hello world ", " a ", "，", "<br/>", "<next/>", "<b>", "<i>",
        "<text>", "<p align='right' indent='30'>", "<p valign='middle'>", "<font size='31' color='ff0000'>", "<em>",
        "<img width='30%'/>", "<img width='44' height='60'/>", "</>", "</>", "</>", "</>", "</>" };
    const auto wordsOf = [](std::string_view text) {
        std::string words;
        for (bool isTag = false; const char letter : text)
            if (letter == '<' || letter == '>')
                isTag = letter == '<';
            else if (!isTag && letter != ' ' && letter != '|')
                words += letter;
        return words;
    };
    for (int round = 0; round < 300; ++round) {
        Random::seed(static_cast<std::uint64_t>(round));
        std::string text;
        std::vector<std::string> open;
        for (int count = Random::below(40); count > 0 || !open.empty(); --count) {
            const std::string part = count > 0 ? parts[Random::below(std::size(parts))] : "</>";
            if (part != "</>") {
                text += part;
                if (part[0] == '<' && part[part.size() - 2] != '/')
                    open.push_back(part.substr(1, part.find_first_of(" >") - 1));
            } else if (!open.empty()) {
                text += "</" + open.back() + ">";
                open.pop_back();
            }
        }
        SCOPED_TRACE(text);
        const double height = 40 + Random::below(100);
        const Ref<List> all = cut(text, 150, height);
        EXPECT_EQ(wordsOf(all ? all->join("|").view() : ""), wordsOf(text));
        for (int page = 0; all && page < all->length(); ++page) {
            const std::string own = all->at(page).text().string();
            const RichText laid = layOutRich(own, HtmlPage::styleOf(150, height, 20, false, nullptr, 0, 5, 0));
            EXPECT_TRUE(laid.lines.size() == 1 || laid.lines.back().top + laid.lines.back().height <= height) << own;
            EXPECT_EQ(pages(own, 150, height), own) << "it is one page, and stays as it is";
        }
    }
}

TEST_F(RichTexts, ThatAreHostileAreShort)
{
    const auto many = [](const char* part, int count) {
        std::string all;
        while (count-- > 0)
            all += part;
        return all;
    };
    EXPECT_EQ(pages(many("<em>", 200000) + "x" + many("</em>", 200000)), "none");
    EXPECT_LT(cut(many("没有尽头", 1000000))->length(), 10000);
    EXPECT_LT(cut(many("<img width='1e300'/>", 300000))->length(), 1001);
    EXPECT_EQ(pages("<font size='1e9'>x</font>"), "<font size=\"400\">x</font>");
    const std::string word = many("x", 20000), letters = many("没", 1000);
    EXPECT_LT(pages("<p align='" + word + "'>" + letters + "</p>", 20, 20).size(), 100000u) << "a thousand pages";
    EXPECT_LT(pages("<" + word + ">" + letters + "</" + word + ">", 20, 20).size(), 100000u);
    std::string pictures;
    for (int index = 0; index < 100000; ++index)
        pictures += "<img src='" + std::to_string(index) + "'/>";
    const Ref<QTextField> field = make<QTextField>(pictures, 20);
    EXPECT_LT(dynamic_cast<Container*>(field->getChildAt(0).get())->numChildren(), 1100);
    field->dispose();
}

TEST_F(RichTexts, ShareTheLibrariesOfTheirPictures)
{
    const std::string library = serialize(R"({"fileName":"fire","mcObjs":{"flame":{"totalFrame":1,"layers":[]}}})");
    device.files().write(device.files().storage() + "/ui/fire.qmc", library);
    const Text text = "一<img src='ui\\fire.qmc' mcName='flame'/><u>not seen</u>二<img src='none.qmc' width='9'/>";
    const auto show = [&] { return make<QTextField>(text, 20); };
    const auto pictures = [](const Ref<QTextField>& field) {
        std::string all;
        const Ref<Container> shown = dynamic_cast<Container*>(field->getChildAt(0).get());
        for (int index = 1; index < shown->numChildren(); ++index)
            all += std::string(shown->getChildAt(index)->objectClass().name) + " ";
        return all;
    };
    const Ref<QTextField> one = show(), other = show();
    EXPECT_EQ(pictures(one), "Quad Quad ");
    EXPECT_EQ(one->width(), 69);
    int resized = 0;
    one->addEventListener(QTextField::EVENT_UPDATE_SIZE, [&] { ++resized; });
    device.step(10);
    EXPECT_EQ(pictures(one) + pictures(other), "QMovieClip Quad QMovieClip Quad ");
    EXPECT_EQ(resized, 1) << "once, when all have come or failed";
    one->dispose();
    EXPECT_FALSE(QAssetManager::getInstance()->getLibObj("fire").isAbsent());
    other->dispose();
    EXPECT_TRUE(QAssetManager::getInstance()->getLibObj("fire").isAbsent()) << "the last one takes it along";
}

TEST_F(RichTexts, ShowClipsOfLibrariesWhenTheseHaveCome)
{
    device.files().write(device.files().storage() + "/res/ui/fire.qmc",
        serialize(R"({"fileName":"fire","mcObjs":{"flame":{"totalFrame":1,"layers":[[{"igd":[{"color":0,"alpha":1},
        {"commands":[1,2,2,2],"data":[0,0,10,0,10,20,0,20]},"ef"]}]]}}})"));
    const Ref<HtmlImg> picture = make<HtmlImg>(
        record({ { "src", "ui/fire.qmc" }, { "mcName", "flame" }, { "width", "40" }, { "height", "40" } }), 100, 100);
    const Ref<Sprite> page = make<Sprite>();
    page->addChild(picture);
    EXPECT_EQ(page->width(), 40) << "it keeps its place";
    EXPECT_EQ(picture->numChildren(), 0);
    device.step(5);
    ASSERT_EQ(picture->numChildren(), 1);
    EXPECT_EQ(picture->getChildAt(0)->height(), 40);
    EXPECT_EQ(picture->getChildAt(0)->x(), 10);
}
