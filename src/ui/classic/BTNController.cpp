/*
 * Turns a list of clips into buttons that share one click function, which is told the index of the
 * clip. The same indexes come back from checkIn. destroyF ends the buttons and, if auto清理 is set,
 * the layer as well.
 */
#include "ui/classic/BTNController.h"

#include "shell/Tool_ObjUtils.h"

REFLECT(BTNController, Object, checkIn, setPause, auto清理);

void BTNController::construct(const Ref<DisplayObject>& layer, const Ref<List>& clips, const Function& click)
{
    m_layer = layer;
    m_click = click;
    m_buttons = list();
    for (const Value clip : *clips) {
        if (clip.isAbsent()) {
            // An empty slot keeps the later indexes equal to those in the clips.
            m_buttons->add(nullptr);
            continue;
        }
        const Ref<BTN_Original> button = make<BTN_Original>(clip.to<Ref<DisplayObject>>());
        // The length before the button is added is its own index.
        button->initTouch(nullptr, nullptr, bind<&BTNController::onClick>(this), m_buttons->length());
        m_buttons->add(button);
    }
}

void BTNController::destroyF()
{
    destroy(m_buttons);
    m_click = nullptr;
    // Emptied first, so a second call finds no layer to destroy.
    if (const Ref<DisplayObject> layer = std::exchange(m_layer, nullptr); layer && auto清理)
        Tool_ObjUtils::destroyOrgSpr(layer);
    retire();
}

void BTNController::onClick(int index)
{
    // Held in a local, since the click may call destroyF, which clears m_click while it still
    // runs.
    if (const Function click = m_click; click && !m_isPaused)
        click(index);
}

int BTNController::checkIn(double x, double y) const
{
    // The first button hit wins where several overlap; empty slots are passed over.
    for (int index = 0; index < m_buttons->length(); ++index)
        if (const auto* button = m_buttons->at(index).as<BTN_Original>(); button && button->checkIn(x, y))
            return index;
    return -1;
}
