#include "Games/Models/views/things/ThingDetails.h"

#include "Games/Models/EquipmentModel.h"
#include "Games/Models/views/things/InfoWindow_Equip.h"
#include "Games/Models/views/things/InfoWindow_Item.h"
#include "Games/Models/views/things/ThingGrid.h"
#include "assets/MySourceManager.h"
#include "display/stage.h"
#include "display/text/text_field.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(ThingDetails, GamePanel, select, again, close, readonly(isOpen));

ThingDetails::ThingDetails() = default;
ThingDetails::~ThingDetails() = default;

void ThingDetails::construct(
    const Ref<SwfSprite>& screen, const Ref<ThingGrid>& grid, const Text& control, const Function& fun)
{
    m_screen = screen;
    m_grid = grid;
    m_control = control;
    Fun = fun;
    own(make<MyMouseEventGpu>(screen))->setValue("down事件", whileAlive(this, [this] {
        if (!busy())
            close();
    }));
}

void ThingDetails::dispose()
{
    close();
    m_grid = nullptr;
    m_screen = nullptr;
    GamePanel::dispose();
}

void ThingDetails::close() { destroy(m_window); }

void ThingDetails::select(int index)
{
    if (busy())
        return;
    close();
    m_grid->nowPo = index;
    m_grid->addMcToIcon();
    if (const Ref<Object> thing = m_grid->getNowObj())
        open(thing);
}

void ThingDetails::again()
{
    m_grid->addMcToIcon(); // An empty cell is not marked.
    if (!m_window)
        return;
    const Ref<Object> now = m_grid->getNowObj();
    const bool isSame = shows(now);
    close();
    if (!isSame)
        return;
    open(now);
    Screen::current().uncoverTouches(); // Who sells one after the other taps fast.
}

bool ThingDetails::shows(const Value& thing) const
{
    return !thing.isAbsent() && thing["NetID"] == m_window->tar["NetID"];
}

void ThingDetails::open(const Ref<Object>& thing)
{
    const Function onClosed = whileAlive(this, [this](const Value& button) {
        if (button.isAbsent())
            m_window = nullptr;
    });
    if (const Ref<EquipmentModel> piece = dynamic_cast<EquipmentModel*>(thing.get()))
        m_window = make<InfoWindow_Equip>(piece, onClosed);
    else
        m_window = make<InfoWindow_Item>(thing, onClosed, InfoWindow_Item::Nothing);
    const Ref<SwfSprite> control = MySourceManager::getInstance()->getSprFromSwf(m_screen->swfName, m_control);
    if (!control)
        return;
    if (const Ref<TextField> price = control->getTextField("tx_卖出价格")) {
        const Value one = Value(thing)["priceSold"];
        if (one.isAbsent()) // Nobody buys materials.
            return;
        price->text(one.toText());
    }
    m_window->addControllSpr(control, whileAlive(this, [this](const Text& button) {
        if (busy() || !Fun)
            return;
        if (shows(m_grid->getNowObj()))
            Fun(button);
        else // The server has put something else there.
            close();
    }));
}
