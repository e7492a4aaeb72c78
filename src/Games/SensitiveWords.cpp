#include "Games/SensitiveWords.h"

#include "assets/VertionVo.h"
#include "object/statics.h"
#include "shell/MyLoader.h"
#include "shell/Tool_StringBuild.h"

REFLECT(SensitiveWords, Object, initF, onReplaceWord, Arr_Words);

Ref<List> SensitiveWords::Arr_Words;
static const Statics statics(Lifetime::Run, SensitiveWords::Arr_Words);

void SensitiveWords::initF(const Function& f)
{
    if (Arr_Words)
        return;
    if (const Ref<VertionVo> store = VertionVo::instance; store && store->getVertion("sensitive") > 0)
        if (const Text newer = store->getTXTSource("sensitive"))
            return read(newer, f);
    make<MyLoader>(MyLoader::TypeString, "assets/sensitive.txt", [f](const Value& text) { read(text.text(), f); });
}

void SensitiveWords::read(const Text& text, const Function& f)
{
    constexpr std::string_view mark = "\xEF\xBB\xBF";
    const std::string_view words = text.view().substr(text.view().starts_with(mark) ? mark.size() : 0);
    if (!words.empty())
        Arr_Words = Tool_StringBuild::getArr_By_split(words, "、");
    if (f)
        f();
}

Text SensitiveWords::onReplaceWord(const Text& text)
{
    Text passed = text;
    if (Arr_Words)
        for (const Value word : *Arr_Words)
            if (!word.view().empty())
                passed = Tool_StringBuild::replaceSTR(passed, word.text(), "**");
    return passed;
}
