// Operations on texts: those of the launcher, and more.

#pragma once

#include "launcher/ToolANE_StringBuild.h"

class Tool_StringBuild final : public ToolANE_StringBuild {
public:
    static Text insertInto(const Text&, const Text& added, int index);
    static Text onInsertF(const Text& text, int index, const Text& added) { return insertInto(text, added, index); }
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
