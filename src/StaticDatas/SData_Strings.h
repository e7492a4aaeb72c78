// The client's fixed texts: names of assets and of stored values, and what dialogs say.

#pragma once

#include "StaticDatas/SData_Strings_words.h"
#include "object/class.h"

class SData_Strings final : public Object, public SData_Strings_Words {
public:
    static void setLanguage(const Text& = nullptr) { } // There is only one language.
    // Names and counts of things that the player gets, such as "金币 x500".
    static Text getStringByGiftArray(const Ref<List>& arr, const Text& strMid = "\n");
    static Text getAlertString(const Text& str, const Ref<List>& value = nullptr); // Each "$" gives way to its value.
};
