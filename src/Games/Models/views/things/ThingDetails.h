// The details of what lies in a cell of the bag or the storage, with the screen's own control on them: one that stores,
// takes out or sells it. A press on the screen closes them.
//
//     m_details = own(make<ThingDetails>(view, m_bag, "spr_卖出", bind<&ShopWindow::sell>(this)));
//     m_bag->FunSelect = bind<&ThingDetails::select>(m_details.get());
//     ...
//     m_details->again(); // One of the stack was sold.

#pragma once

#include "ui/GamePanel.h"

class InfoWindow;
class ThingGrid;

class ThingDetails final : public GamePanel {
public:
    ThingDetails();
    ~ThingDetails() override;
    // `control`: a sprite of the screen's library. `fun` hears each tap on one of its buttons, unless the screen is
    // busy.
    void construct(const Ref<SwfSprite>& screen, const Ref<ThingGrid>& grid, const Text& control, const Function& fun);
    void dispose() override;

    void select(int index); // Marks the cell and shows what lies there; -1 closes.
    void again(); // What is left of it, if something is.
    void close();
    bool isOpen() const { return static_cast<bool>(m_window); }

private:
    void open(const Ref<Object>& thing);
    bool shows(const Value& thing) const; // Its count may have changed since.

    Ref<SwfSprite> m_screen;
    Ref<ThingGrid> m_grid;
    Text m_control;
    Ref<InfoWindow> m_window;
};

template <>
Class& classOf<ThingDetails>();
