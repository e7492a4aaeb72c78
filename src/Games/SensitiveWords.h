// Words that no account name may hold. The package brings them, and an update may replace them.

#pragma once

#include "object/class.h"

class SensitiveWords final : public Object {
public:
    static void initF(const Function& f = nullptr); // Reads the words at the first call; `f` hears when they are there.
    static Text onReplaceWord(const Text&); // The text with "**" for each word.

    static Ref<List> Arr_Words; // Null until they are read; then every text passes.

private:
    static void read(const Text& text, const Function& f);
};

template <>
Class& classOf<SensitiveWords>();
