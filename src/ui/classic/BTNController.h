// Buttons of the classic list that report a click with their index.

#pragma once

#include "ui/classic/BTN_Original.h"

class BTNController final : public Object {
public:
    void construct(
        const Ref<DisplayObject>& layer, const Ref<List>& clips, const Function& click); // A null keeps its index.
    void destroyF();

    int checkIn(double x, double y) const; // The button at a place in their parent's coordinates; -1 for none.
    void setPause(bool pauses) { m_isPaused = pauses; }

    bool auto清理 = false; // The layer goes with the group.

private:
    void onClick(int index);

    Ref<DisplayObject> m_layer;
    Ref<List> m_buttons;
    Function m_click;
    bool m_isPaused = false;
};

template <>
Class& classOf<BTNController>();
