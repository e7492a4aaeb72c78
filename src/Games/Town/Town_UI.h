// The bars over the town: the main one with the heroes, the mall, the fight and more, the small one with the settings,
// and what the player owns.

#pragma once

#include "ui/GamePanel.h"

class BTN_Gpu;
class ViewClass_Town;

class Town_UI final : public GamePanel {
public:
    void construct(const Value& hub); // A ViewClass_Town, or a script in its place.
    void dispose() override;

    bool busy() const { return GamePanel::busy() || isPanelBusy(); }
    void busy(bool isBusy) { GamePanel::busy(isBusy); }
    Ref<MyViewSelectBtnController> msb() const { return controls ? controls->MSB : nullptr; } // The main bar.
    Ref<BTN_Gpu> getBtnByName(const Text& name) const; // A button of the main bar.

private:
    void onSelect(const Text& group, const Value& btn) override;
    void onClickUIF2(const Text& btn);
    void openRoles(const Text& mode);
    void openPanel(const char* name, Arguments given, bool isInside);
    void closePanel();
    bool isPanelBusy() const;
    void deselect();
    void onBackF();
    void onBackF2();
    void checkMentionRedPoint();
    void mark(const Ref<BTN_Gpu>& button);

    Made<ViewClass_Town> View;
    Ref<SwfSprite> m_second; // The small bar.
    Ref<MyViewBtnController> mbc2;
    Ref<Object> vSecond; // What is open.
    Text lastBtn;
    std::vector<Ref<DisplayObject>> Arr_redpoint;
};

template <>
Class& classOf<Town_UI>();
