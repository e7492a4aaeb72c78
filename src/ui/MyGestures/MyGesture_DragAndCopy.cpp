#include "ui/MyGestures/MyGesture_DragAndCopy.h"

#include "shell/Tool_Function.h"
#include "ui/MyView/LayerGpuManager.h"
#include "ui/MyView/MyTextfield.h"
#include "ui/Tools/Tool_ImgUtils.h"
#include "ui/Tools/Tool_SpriteUtils.h"

REFLECT(MyGesture_DragAndCopy, MyGesture, stopDrag, copyTar, startDragNeedX, startDragNeedY, movedXY);

void MyGesture_DragAndCopy::construct(const Ref<DisplayObject>& target, const Value& callback, const Value& value)
{
    begin(target, callback, value);
    m_area = target->getBounds(target.get());
    trackDisplay();
    hear("down事件", bind<&MyGesture_DragAndCopy::onDown>(this));
    hear("滑动", bind<&MyGesture_DragAndCopy::onSlide>(this));
}

void MyGesture_DragAndCopy::destroyF()
{
    const Ref<MyGesture_DragAndCopy> kept = this;
    if (copyTar)
        end();
    dropCopy();
    movedXY = {};
    MyGesture::destroyF();
}

void MyGesture_DragAndCopy::tell(const char* phase, const Value& more) const
{
    std::vector<Value> arguments{ phase };
    if (!FValue.isAbsent())
        arguments.push_back(FValue);
    if (!more.isAbsent())
        arguments.push_back(more);
    Tool_Function::onRunFunction(m_callback, Arguments(arguments));
}

void MyGesture_DragAndCopy::onDown()
{
    const Point place = m_tracker->worldXY;
    const Point start = m_target->localToGlobal({ m_area.x, m_area.y });
    const Point end = m_target->localToGlobal({ m_area.right(), m_area.bottom() });
    m_isPressed
        = !pause && isShownAt(place) && place.x > start.x && place.x < end.x && place.y > start.y && place.y < end.y;
    m_last = place;
}

void MyGesture_DragAndCopy::onSlide(const Value& report)
{
    if (pause || !m_isPressed)
        return;
    const Ref<MyGesture_DragAndCopy> kept = this;
    const Point place = m_tracker->worldXY;
    if (report["类型"] != "移动") {
        const bool wasDragging = m_isDragging;
        end();
        if (wasDragging)
            tell("停止", place);
        return dropCopy();
    }
    if (!std::exchange(m_hasGrab, true)) {
        const Point grab = m_target->globalToLocal(place);
        m_grab = { std::trunc(grab.x), std::trunc(grab.y) };
    }
    if (!m_isDragging) {
        if (!opens(report["x"].number(), report["y"].number()))
            return;
        m_isDragging = true;
        movedXY = {};
    }
    follow(place);
}

bool MyGesture_DragAndCopy::opens(double wayX, double wayY)
{
    if (startDragNeedX != 0) {
        m_gathered.y += wayY;
        if (wayX * startDragNeedX <= 0)
            m_gathered.x = 0;
        if (wayX * startDragNeedX <= 0 || std::abs(wayY) > std::abs(wayX))
            return false;
        m_gathered.x += wayX;
        return std::abs(m_gathered.x) >= std::max(std::abs(startDragNeedX), std::abs(m_gathered.y));
    }
    return startDragNeedY == 0 || (wayY * startDragNeedY > 0 && std::abs(wayX) <= std::abs(wayY));
}

static Ref<TextField> copyText(const TextField& text)
{
    const Ref<TextField> copy
        = dynamic_cast<const MyTextfield*>(&text) ? Ref<TextField>(make<MyTextfield>()) : make<TextField>();
    copy->transformationMatrix(text.transformationMatrix());
    copy->width(text.width());
    copy->height(text.height());
    copy->format(text.format());
    copy->isHtmlText(text.isHtmlText());
    copy->autoScale(text.autoScale());
    copy->wordWrap(text.wordWrap());
    copy->visible(text.visible());
    copy->text(text.text());
    return copy;
}

// A cloned sprite has pictures only. Without its texts, a dragged hero would lose his name.
static void copyTexts(const Container& from, Container& to)
{
    int index = 0;
    for (const Ref<DisplayObject>& child : from.children())
        if (auto* text = dynamic_cast<const TextField*>(child.get()))
            to.addChildAt(copyText(*text), index++);
        else if (auto* inner = dynamic_cast<const Container*>(child.get()))
            copyTexts(*inner, dynamic_cast<Container&>(*to.getChildAt(index++)));
        else if (dynamic_cast<const Image*>(child.get()))
            ++index;
}

void MyGesture_DragAndCopy::follow(const Point& place)
{
    const Point way = place - std::exchange(m_last, place);
    if (copyTar) {
        copyTar->x(copyTar->x() + way.x);
        copyTar->y(copyTar->y() + way.y);
        movedXY = movedXY + way;
        return;
    }
    auto* image = dynamic_cast<Image*>(m_target.get());
    auto* container = dynamic_cast<Container*>(m_target.get());
    copyTar = image ? Ref<DisplayObject>(Tool_ImgUtils::cloneImage(image))
        : container ? Ref<DisplayObject>(Tool_SpriteUtils::cloneSprite(container))
                    : Ref<DisplayObject>(make<Sprite>());
    if (container)
        copyTexts(*container, dynamic_cast<Container&>(*copyTar));
    // It is as large as on the screen below.
    const Point origin = m_target->localToGlobal({});
    copyTar->scaleX(m_target->localToGlobal({ 1, 0 }).x - origin.x);
    copyTar->scaleY(m_target->localToGlobal({ 0, 1 }).y - origin.y);
    copyTar->x(place.x - m_grab.x * copyTar->scaleX());
    copyTar->y(place.y - m_grab.y * copyTar->scaleY());
    copyTar->touchable(false);
    m_target->visible(false);
    LayerGpuManager::instance->LayerTop->addChild(copyTar);
    tell("开始移动");
}

void MyGesture_DragAndCopy::end()
{
    m_isPressed = m_isDragging = m_hasGrab = false;
    m_gathered = {};
    if (m_target)
        m_target->visible(true);
}

void MyGesture_DragAndCopy::stopDrag()
{
    if (m_tracker) {
        const bool wasPaused = std::exchange(pause, true); // The tracker's last report is not for us.
        m_tracker->setValue("停止本次");
        pause = wasPaused;
    }
    end();
    dropCopy();
}

void MyGesture_DragAndCopy::dropCopy()
{
    if (const Ref<DisplayObject> copy = std::exchange(copyTar, nullptr))
        copy->removeFromParent(true);
}
