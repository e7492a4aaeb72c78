// A task in the list. It is built when it comes into sight for the first time.

#pragma once

#include "ui/GamePanel.h"

class Task_One final : public GamePanel {
public:
    // `fun` gets the row whose reward is wanted. `size`: how much room it takes before it is built.
    void construct(const Text& symbol, int id, const Rectangle& size, const Function& fun);

    void visible(bool) override;
    using DisplayObject::visible;
    void addBounds(Bounds&, const Matrix&) const override;
    void onShowNowFlag(); // How far the player is.

    int ID = 0;

private:
    void onButton(const Text&) override;
    void build();

    Text m_symbol;
    Rectangle m_size;
};

template <>
Class& classOf<Task_One>();
