// The activities of the server, each with a tab and a panel.

#pragma once

#include "ui/GameWindow.h"

#include <map>

class ViewClass_Activity final : public GameWindow {
public:
    void construct(const Function& fun);

private:
    struct Place {
        Text symbol;
        double x = 0;
        double y = 0;
    };

    void onOpen() override;
    void onButton(const Text&) override { leave(); }
    void takePlaces();
    void makeTabs();
    void onTab(int index);
    Ref<GamePanel> makePanel(const Text& kind, const Ref<SwfSprite>& sprite, const Value& activity) const;

    std::map<std::string, Place> m_places; // The panels' places by name.
    int m_depth = 0; // The child index at which a panel lies.
    std::vector<Ref<DisplayObject>> m_tabs;
    int m_open = -1;
    Ref<GamePanel> m_panel;
};

template <>
Class& classOf<ViewClass_Activity>();
