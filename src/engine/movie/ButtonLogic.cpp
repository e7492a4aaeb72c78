#include "engine/movie/ButtonLogic.h"

#include "display/quad.h"
#include "display/stage.h"
#include "display/tween.h"
#include "object/statics.h"
#include "shell/Config.h"

REFLECT(ButtonLogic, Object, EVENT_CLICK, EVENT_RADIO_BUTTON_SELECT, EVENT_CHECK_BOX_SELECT, EVENT_CHECK_BOX_UNSELECT,
    formatButtonLogic, removeButtonLogic, checkBoxSelect, getIsSelect, getCurrSelect, radioButtonSelect,
    radioButtonSelectByName);

static constexpr const char *selectedLook = "选择", *usualLook = "默认", *pressedLook = "按下", *hotArea = "热区";

static Rectangle pressBox; // The box, on the stage, of the button that was pressed last.
static std::vector<std::pair<Ref<DisplayObject>, Point>> restScales; // The scales of those that bounce.
static const Statics statics(Lifetime::Restart, pressBox, restScales);

static Ref<DisplayObject> childOf(const Ref<DisplayObject>& element, const char* name)
{
    const auto* container = dynamic_cast<const Container*>(element.get());
    return container ? container->getChildByName(name) : nullptr;
}

// Selection

void ButtonLogic::checkBoxSelect(const Ref<Container>& clip, bool isSelected)
{
    clip->getChildByName(selectedLook)->visible(isSelected);
    if (const Ref<DisplayObject> usual = clip->getChildByName(usualLook))
        usual->visible(!isSelected);
}

bool ButtonLogic::getIsSelect(const Ref<Container>& clip)
{
    const Ref<DisplayObject> look = clip ? clip->getChildByName(selectedLook) : nullptr;
    return look && look->visible();
}

Ref<DisplayObject> ButtonLogic::getCurrSelect(const Ref<Container>& group)
{
    for (int index = group->numChildren(); index-- > 0;)
        if (const Ref<QMovieClip> member = dynamic_cast<QMovieClip*>(group->getChildAt(index).get());
            getIsSelect(member))
            return member;
    return nullptr;
}

void ButtonLogic::radioButtonSelect(const Ref<QMovieClip>& member)
{
    if (!member || getIsSelect(member) || !member->parent())
        return;
    for (const Ref<DisplayObject>& child : std::vector(member->parent()->children()))
        if (childOf(child, selectedLook))
            checkBoxSelect(static_cast<Container*>(child.get()), child == member.get());
    member->dispatchEventWith(EVENT_RADIO_BUTTON_SELECT);
}

void ButtonLogic::radioButtonSelectByName(const Ref<Container>& group, const Text& name)
{
    radioButtonSelect(dynamic_cast<QMovieClip*>(group->getChildByName(name).get()));
}

// Set-up

void ButtonLogic::formatButtonLogic(const Ref<DisplayObject>& element)
{
    if (!element)
        return;
    const Ref<QMovieClip> clip = dynamic_cast<QMovieClip*>(element.get());
    const auto hear
        = [](DisplayObject& object, const Function& listener) { object.addEventListener(TouchEvent::TOUCH, listener); };
    if (element->name.contains("_btnCB")) {
        if (!clip)
            return;
        addHotArea(*clip);
        hear(*clip, bind<ButtonLogic, &ButtonLogic::onCheckBox>());
        checkBoxSelect(clip, false);
    } else if (const auto* group = dynamic_cast<Container*>(element.get());
               group && element->name.contains("_btnGroup")) {
        bool isFirst = true;
        const std::vector<Ref<DisplayObject>> all = group->children();
        for (auto child = all.rbegin(); child != all.rend(); ++child)
            if (const Ref<QMovieClip> member = dynamic_cast<QMovieClip*>(child->get()); childOf(member, selectedLook)) {
                addHotArea(*member);
                hear(*member, bind<ButtonLogic, &ButtonLogic::onMember>());
                checkBoxSelect(member, std::exchange(isFirst, false));
            }
    } else {
        hear(*element, bind<ButtonLogic, &ButtonLogic::onPress>());
        if (const Ref<DisplayObject> look = childOf(element, pressedLook))
            look->visible(false);
        if (clip)
            addHotArea(*clip);
    }
}

void ButtonLogic::removeButtonLogic(const Ref<DisplayObject>& element)
{
    if (element)
        element->removeEventListener(TouchEvent::TOUCH, bind<ButtonLogic, &ButtonLogic::onPress>());
}

// The hot area is unseen, but takes touches.
void ButtonLogic::addHotArea(QMovieClip& clip)
{
    const auto* areas = clip.getCurrArea().as<List>();
    if (const Ref<DisplayObject> former = clip.getChildByName(hotArea))
        former->removeFromParent(true);
    for (int index = areas ? areas->length() : 0; index-- > 0;) {
        const Value& area = areas->at(index);
        if (area["id"] != hotArea)
            continue;
        const Ref<Quad> quad = make<Quad>(area["w"].number(), area["h"].number(), 0x0000FF);
        quad->x(area["x"].number());
        quad->y(area["y"].number());
        quad->alpha(0);
        quad->name = hotArea;
        clip.addChild(quad);
        return;
    }
}

// Touches

static Ref<DisplayObject> touched(const Ref<Event>& event, const char* phase, Ref<TouchPoint>& touch)
{
    const Ref<DisplayObject> element = dynamic_cast<DisplayObject*>(event->currentTarget.get());
    const auto* touches = dynamic_cast<const TouchEvent*>(event.get());
    touch = touches && element ? touches->getTouch(element, phase) : nullptr;
    return touch ? element : nullptr;
}

void ButtonLogic::onCheckBox(const Ref<Event>& event)
{
    Ref<TouchPoint> touch;
    const Ref<Container> box = dynamic_cast<Container*>(touched(event, TouchPoint::BEGAN, touch).get());
    if (!box)
        return;
    const bool isSelected = !getIsSelect(box);
    checkBoxSelect(box, isSelected);
    box->dispatchEventWith(isSelected ? EVENT_CHECK_BOX_SELECT : EVENT_CHECK_BOX_UNSELECT);
}

void ButtonLogic::onMember(const Ref<Event>& event)
{
    Ref<TouchPoint> touch;
    radioButtonSelect(dynamic_cast<QMovieClip*>(touched(event, TouchPoint::BEGAN, touch).get()));
}

static void showPressed(const Ref<DisplayObject>& element, bool isPressed)
{
    if (!childOf(element, pressedLook))
        return;
    for (const Ref<DisplayObject>& child : static_cast<Container*>(element.get())->children())
        if (child->name != hotArea)
            child->visible((child->name == pressedLook) == isPressed);
}

static void scaleTo(const Ref<DisplayObject>& element, const Point& scale, const char* easing)
{
    Config::NowGpu->clock->removeTweens(element);
    const Ref<Tween> tween = make<Tween>(element, 0.5, easing);
    tween->animate("scaleX", scale.x);
    tween->animate("scaleY", scale.y);
    Config::NowGpu->clock->add(tween);
}

void ButtonLogic::onPress(const Ref<Event>& event)
{
    Ref<TouchPoint> touch;
    const auto restOf = [](const Ref<DisplayObject>& element) {
        return std::ranges::find(restScales, element, &std::pair<Ref<DisplayObject>, Point>::first);
    };
    if (const Ref<DisplayObject> element = touched(event, TouchPoint::BEGAN, touch)) {
        showPressed(element, true);
        pressBox = element->stage() ? element->getBounds(element->stage().get()) : Rectangle();
        if (!element->name.contains("_弹动") || !Config::NowGpu)
            return;
        if (restOf(element) == restScales.end()) {
            restScales.emplace_back(element, Point{ element->scaleX(), element->scaleY() });
            element->addEventListener(Event::REMOVED_FROM_STAGE, bind<ButtonLogic, &ButtonLogic::onLeave>());
        }
        const Point& rest = restOf(element)->second;
        scaleTo(element, { rest.x * 0.8, rest.y * 0.8 }, "easeOut");
    } else if (const Ref<DisplayObject> released = touched(event, TouchPoint::ENDED, touch)) {
        showPressed(released, false);
        if (released->name.contains("_弹动") && Config::NowGpu)
            scaleTo(released, restOf(released) != restScales.end() ? restOf(released)->second : Point{ 1, 1 },
                "easeOutBounce");
        const Point place = touch->location(released->stage().get());
        if (!touch->isTaken && !pressBox.isEmpty() && place.x >= pressBox.x && place.x <= pressBox.right()
            && place.y >= pressBox.y && place.y <= pressBox.bottom())
            released->dispatchEventWith(EVENT_CLICK);
    }
}

void ButtonLogic::onLeave(const Ref<Event>& event)
{
    const Ref<DisplayObject> element = dynamic_cast<DisplayObject*>(event->currentTarget.get());
    std::erase_if(restScales, [&](const auto& rest) {
        if (rest.first != element)
            return false;
        Config::NowGpu->clock->removeTweens(element);
        element->scaleX(rest.second.x);
        element->scaleY(rest.second.y);
        return true;
    });
    element->removeEventListener(Event::REMOVED_FROM_STAGE, bind<ButtonLogic, &ButtonLogic::onLeave>());
}
