// Native text inputs of the screens.

#pragma once

#include "object/class.h"

class MyTextInput final : public Object {
public:
    static void onHideF(bool hides); // All of them; counted.
    static void DestroyALL();
};

template <>
Class& classOf<MyTextInput>();
