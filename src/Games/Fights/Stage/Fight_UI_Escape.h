// Asks whether the party shall flee, and how likely that is. A smoke bomb makes it certain.

#pragma once

#include "Games/Models/ItemModel.h"
#include "ui/GameWindow.h"

class Fight_UI_Escape final : public GameWindow {
public:
    enum Result { Stayed, Failed, Escaped }; // The callback gets one of these.

    void construct(const Function& fun, const Ref<Map>& fighters);
    static int chanceOf(const Ref<Map>& fighters); // The chance of all heroes who stand, in per cent.

private:
    void onOpen() override;
    void onButton(const Text& name) override;
    void showChance();

    Ref<ItemModel> m_item; // The smoke bomb
    Ref<DisplayObject> m_mark;
    bool useItem = false;
    int per = 0;
};

template <>
Class& classOf<Fight_UI_Escape>();
