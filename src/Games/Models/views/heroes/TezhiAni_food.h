// Short notices of what a hero's traits have done, one after another.
//
//     TezhiAni_food::onShowOne(record({ { "type", "食物回复量_正" }, { "value", "+10%" }, { "role", hero } }));

#pragma once

#include "object/class.h"

class MainManagerOne;
class SwfSprite;

class TezhiAni_food final : public Object {
public:
    static void onShowOne(const Value& entry);

    void construct(const Value& entry, int startFrame);

    Value entry;
    int startFrame = 0;
    bool end = false;

private:
    static int gap();
    static void onFrame();

    void start();
    void fill(const Ref<SwfSprite>& clip);

    bool m_hasStarted = false;
};

template <>
Class& classOf<TezhiAni_food>();
