/*
 * Wraps the sprite's "btn_..." children in BTN_Gpus, keeps them by name in Dic_Btn and passes
 * their touches on to the callbacks from construct(). tell() is the gate to these callbacks, where
 * Busy and Value take effect; a tap on the sprite itself goes to its own listener and past that
 * gate. Calls for one button or for all of them run through forButtons().
 */
#include "ui/MyView/MyViewBtnController.h"

#include "object/statics.h"
#include "shell/SoundManagerMy.h"
#include "shell/Tool_Function.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/MyView/BTN_Gpu.h"
#include "ui/Tools/Tool_SpriteUtils.h"

REFLECT(MyViewBtnController, Object, Dic_BtnSound, addOneBtn, addNoneClick, addBtnSound, getBtnByName, checkInBtn,
    clickF, changeFrame, onVisible, onPause, onChange属性, onEventStop, keepClicks, can鼠标滑过, Dic_Btn, Dic_Sound,
    Busy, Value);

static const Statics statics(Lifetime::Run, MyViewBtnController::Dic_BtnSound);

void MyViewBtnController::construct(
    const Ref<Container>& sprite, const Function& click, const Function& down, const Function& up, const Function& none)
{
    m_sprite = sprite;
    m_click = click;
    m_down = down;
    m_up = up;
    Tool_Function::onTouchable(sprite);
    // The loop runs over its own list, so wrapping a child cannot upset it.
    const std::vector<Ref<DisplayObject>> children = sprite->children();
    for (const Ref<DisplayObject>& child : children)
        if (child->name.startsWith("btn_"))
            add(child);
    addNoneClick(none);
}

void MyViewBtnController::destroyF()
{
    m_click = m_down = m_up = nullptr;
    Tool_ObjUtils::onClearObj(Dic_Btn);
    Dic_Sound->clear();
    destroy(m_nothing);
    m_sprite = nullptr;
    retire();
}

void MyViewBtnController::add(const Ref<DisplayObject>& child)
{
    const Ref<BTN_Gpu> button = Tool_SpriteUtils::onWrapBtn(child);
    Dic_Btn->set(button->name, button);
    // Down is bound even without a callback, since onDown() also plays the sound. Up is bound only
    // if m_up is set by now, so construct() must store the callbacks before it adds buttons.
    button->initTouch(bind<&MyViewBtnController::onDown>(this),
        m_up ? bind<&MyViewBtnController::onUp>(this) : Function(), bind<&MyViewBtnController::clickF>(this),
        button->name);
}

// The child may lie in another sprite and needs no "btn_" in its name. A name that is not found is
// passed over.
void MyViewBtnController::addOneBtn(const Ref<Container>& sprite, const Text& name)
{
    if (const Ref<DisplayObject> child = sprite->getChildByName(name))
        add(child);
}

void MyViewBtnController::addNoneClick(const Function& fun)
{
    // A null does not take the place: after construct() without `none`, a later call can still set
    // the listener.
    if (!fun || m_nothing)
        return;
    m_nothing = make<MyMouseEventGpu>(m_sprite);
    m_nothing->setValue("点击", fun);
}

// What is heard

void MyViewBtnController::tell(const Function& callback, const Text& name)
{
    if (Busy || !callback)
        return;
    // The callback may let go of the last reference to this controller, say by closing its screen;
    // this one holds it until the call is over.
    const Ref<MyViewBtnController> kept = this;
    // With Value 3 the callback gets (3, "btn_a"), without one just ("btn_a").
    Value.isAbsent() ? callback(name) : callback(Value, name);
}

void MyViewBtnController::onDown(const Text& name)
{
    // tell() tests Busy too, but only for the callback; without this test a busy controller would
    // still play the sound.
    if (Busy)
        return;
    const auto soundIn
        = [](const Ref<Map>& sounds, const Text& key) { return sounds ? sounds->get(key).text() : Text(); };
    // The button's own sound goes first, then the shared one for its name, then the shared "默认".
    // The shared map may be null, which soundIn() takes as no sound.
    Text sound = soundIn(Dic_Sound, name);
    if (!sound)
        sound = soundIn(Dic_BtnSound, name);
    if (!sound)
        sound = soundIn(Dic_BtnSound, "默认");
    if (sound)
        SoundManagerMy::getInstance()->playSound(sound);
    tell(m_down, name);
}

// Also the click handler that add() binds. Called from elsewhere, it plays no sound and does not
// ask whether such a button exists.
void MyViewBtnController::clickF(const Text& name) { tell(m_click, name); }

// Buttons

Ref<BTN_Gpu> MyViewBtnController::getBtnByName(const Text& name) const { return Dic_Btn->get(name).as<BTN_Gpu>(); }

// A null name matches all buttons and an unknown one none, so callers need no check of their own.
template <class Action>
void MyViewBtnController::forButtons(const Text& name, const Action& action) const
{
    for (const auto& [key, button] : *Dic_Btn)
        if (!name || key == name)
            action(*button.template to<BTN_Gpu*>());
}

// Where buttons overlap, the first in the map's order wins.
Text MyViewBtnController::checkInBtn(double x, double y) const
{
    for (const auto& [name, button] : *Dic_Btn)
        if (button.to<BTN_Gpu*>()->checkIn(x, y))
            return name.text();
    return nullptr;
}

void MyViewBtnController::changeFrame(const Text& name, int frame)
{
    if (const Ref<BTN_Gpu> button = getBtnByName(name))
        button->setFrame(frame);
}

void MyViewBtnController::onVisible(const Text& name, bool isVisible)
{
    forButtons(name, [&](BTN_Gpu& button) { button.visible(isVisible); });
}

void MyViewBtnController::onPause(const Text& name, bool pauses)
{
    forButtons(name, [&](BTN_Gpu& button) { button.pause(pauses); });
}

void MyViewBtnController::onChange属性(const Text& name, const Text& property, const ::Value& value)
{
    // Sets the property by its name at run time. The type is written ::Value because the member
    // Value hides it inside this class.
    forButtons(name, [&](BTN_Gpu& button) { ::Value(&button).set(property, value); });
}

void MyViewBtnController::onEventStop()
{
    forButtons(nullptr, [](BTN_Gpu& button) { button.setEventStop(); });
}

void MyViewBtnController::keepClicks()
{
    forButtons(nullptr, [](BTN_Gpu& button) { button.keepClicks(); });
}

void MyViewBtnController::can鼠标滑过(bool can)
{
    forButtons(nullptr, [&](BTN_Gpu& button) { button.can鼠标滑过 = can; });
}
