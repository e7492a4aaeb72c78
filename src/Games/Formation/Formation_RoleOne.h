// A seat of the formation, with the hero who stands there.

#pragma once

#include "Games/Models/RoleModel.h"
#include "ui/GamePanel.h"
#include "ui/MyGestures/MyGesture_Drag.h"

class MyMC;

class Formation_RoleOne final : public GamePanel {
public:
    Formation_RoleOne();
    ~Formation_RoleOne() override;
    // `fun` gets the seat and, once the finger has let go, where: on the layer of the seats. Before that, null.
    void construct(const Ref<SwfSprite>& seat, const Function& fun);
    void dispose() override;
    void setRole(const Ref<RoleModel>& hero); // Null for none.
    void stopDrag();

    Ref<RoleModel> role;
    Ref<MyGesture_Drag> drag;

private:
    void onDrag(const Text& phase);

    Ref<MyMC> m_figure;
};

template <>
Class& classOf<Formation_RoleOne>();
