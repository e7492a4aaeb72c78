// What a trait does. It closes with a tap.

#pragma once

#include "ui/GameWindow.h"

class InfoWindow_Trait final : public GameWindow {
public:
    void construct(const Value& trait, const Function& fun = nullptr);

private:
    void onOpen() override;
    void onTap();

    Value m_trait;
    bool m_isClosing = false;
};

// Tells which trait another one has replaced.
class InfoWindow_TraitChange final : public GameWindow {
public:
    void construct(const Function& fun, bool isGood, const Value& now, const Value& former);

private:
    void onOpen() override;

    Value m_now, m_former;
};

template <>
Class& classOf<InfoWindow_Trait>();
template <>
Class& classOf<InfoWindow_TraitChange>();
