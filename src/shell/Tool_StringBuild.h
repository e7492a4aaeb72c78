// Operations on texts.

#pragma once

#include "object/class.h"

class Tool_StringBuild final : public Object {
public:
    static Text getHTMLText(const Text&, unsigned color, int size = -1, bool 粗体 = false); // 0 or less: size 20.
    static Text on去除空格回车(const Text&);
    // With `_区分中文` a Chinese character takes two places, and the last one may stand half outside.
    static Text rebuild_by_length(const Text&, int limit, bool _区分中文);
    static Text getNewSTRBySlip(const Text&, const Text& part); // Without the part.
    static Text replaceSTR(const Text&, const Text& part, const Text& replacement);
    static Text insertInto(const Text&, const Text& added, int index);
    static Text onInsertF(const Text& text, int index, const Text& added) { return insertInto(text, added, index); }
    static Ref<List> getArr_By_split(const Text&, const Text& separator, const Text& _类型转换 = nullptr);
    static Text get中文替换(const Text&, bool encode = true); // "金" is "##37329##".
    static Text on仅数字英文(const Text&);
    static Text on仅数字(const Text&);
    static Text on仅英文(const Text&);
    static bool isNumberStr(const Text&); // "0", or a number other than 0.
    static bool isMathStr(const Text&); // One of + - . ,
    static bool isEnglishChar(const Text&);
};

template <>
Class& classOf<Tool_StringBuild>();
