// A task in the list. It is built when it comes into sight for the first time.

#pragma once

#include "ui/GamePanel.h"

class Task_One final : public GamePanel {
public:
    // `screen`: its onClickToGift gets the id of the task whose reward is wanted.
    void construct(const Text& symbol, int id, const Value& screen);
    void dispose() override;

    void visible(bool) override;
    using DisplayObject::visible;
    void addBounds(Bounds&, const Matrix&) const override;
    void onShowNowFlag(); // How far the player is.

    int ID = 0;

private:
    void onButton(const Text&) override;
    void build();

    Rectangle room() const; // What it takes, also before it is built.

    Text m_symbol;
    Value m_screen;
};

template <>
Class& classOf<Task_One>();
