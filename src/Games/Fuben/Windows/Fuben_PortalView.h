// Asks whether the party wants to go through a portal with a partner.

#pragma once

#include "ui/GameWindow.h"

class MAP_Item;

class Fuben_PortalView final : public GameWindow {
public:
    Fuben_PortalView();
    ~Fuben_PortalView() override;
    void construct(const Function& fun, const Ref<MAP_Item>& portal); // The callback gets the answer.

private:
    void onOpen() override;
    void onButton(const Text& name) override;
    bool isOpen() const;

    Ref<MAP_Item> m_portal;
};

template <>
Class& classOf<Fuben_PortalView>();
