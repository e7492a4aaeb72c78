// Operations on texts, for the launcher. Those of the game, Tool_StringBuild, are the same and some more.

#pragma once

#include "object/class.h"

class ToolANE_StringBuild : public Object {
public:
    static Text getHTMLText(const Text&, unsigned color, int size = -1, bool 粗体 = false); // 0 or less: size 20.
    static Text on去除空格回车(const Text&);
    // `_区分中文`: a Chinese character takes two places, and the last one may stand half outside.
    static Text rebuild_by_length(const Text&, int limit, bool _区分中文);
    static Text getNewSTRBySlip(const Text&, const Text& part); // The text without the part.
    static Text replaceSTR(const Text&, const Text& part, const Text& replacement);
    static Ref<List> getArr_By_split(const Text&, const Text& separator, const Text& _类型转换 = nullptr);
    static Text get中文替换(const Text&); // "金" is "$37329$"; a text with a "$" is turned back.
    static Text str2UTF8(const Text& text) { return text; } // All texts are UTF-8 already.
    static Text getTypeOfPermission(const Text& word); // The permission's name in Android; unknown words stay.

protected:
    static constexpr int firstWide = 10000; // Characters from this code on count as Chinese.
    static Text encoded(const Text&, std::u16string_view mark); // Puts the mark on both sides of each code.
};

template <>
Class& classOf<ToolANE_StringBuild>();
