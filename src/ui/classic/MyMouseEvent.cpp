#include "ui/classic/MyMouseEvent.h"

#include "display/stage.h"
#include "shell/Config.h"
#include "shell/MainManager.h"
#include "shell/MyTweenerManager.h"
#include "shell/Tool_Function.h"
#include "ui/MyView/MyMouseEventGpu.h"

REFLECT(MyMouseEvent, Object, keep, setValue, type冒泡, MinMove, GlobalXY, LocalXY);

void MyMouseEvent::keep(const Ref<DisplayObject>& object)
{
    Tool_Function::onTouchable(object);
    for (const char* type : { MouseEvent::MOUSE_DOWN, MouseEvent::MOUSE_MOVE, MouseEvent::MOUSE_UP })
        object->addEventListener(type, [](const Ref<Event>& event) { event->stopPropagation(); });
}

void MyMouseEvent::construct(const Ref<DisplayObject>& target)
{
    m_target = target;
    Tool_Function::onTouchable(target);
    if (auto* container = dynamic_cast<Container*>(target.get()))
        container->touchGroup = true;
    listen(true);
}

void MyMouseEvent::listen(bool listens)
{
    const auto set = [&](const Ref<DisplayObject>& object, const char* type, const Function& function) {
        if (object)
            listens ? object->addEventListener(type, function) : object->removeEventListener(type, function);
    };
    set(m_target, MouseEvent::MOUSE_DOWN, bind<&MyMouseEvent::onPress>(this));
    set(m_target, MouseEvent::MOUSE_MOVE, bind<&MyMouseEvent::onMove>(this));
    set(m_target, MouseEvent::MOUSE_UP, bind<&MyMouseEvent::onRelease>(this));
    set(m_target, MouseEvent::ROLL_OUT, bind<&MyMouseEvent::onRollOut>(this));
    set(Config::mStage, MouseEvent::MOUSE_UP, bind<&MyMouseEvent::onStageRelease>(this));
}

void MyMouseEvent::destroyF()
{
    listen(false);
    m_target = nullptr;
    m_down = m_up = m_move = nullptr;
    m_click.reset();
    m_slide.reset();
    retire();
}

void MyMouseEvent::setValue(const Text& key, const Value& value)
{
    if (key == "点击")
        m_click = Click{ .fun = value.function() };
    else if (key == "down事件")
        m_down = value.function();
    else if (key == "up事件")
        m_up = value.function();
    else if (key == "move事件")
        m_move = value.function();
    else if (key == "滑动")
        m_slide = Slide{ .开始移动距离 = MinMove, .fun = value.function() };
    else if (key == "停止本次滑动")
        end(nullptr);
    else if (key == "暂停")
        m_isPaused = static_cast<bool>(value);
}

void MyMouseEvent::stop(const Ref<MouseEvent>& event) const
{
    if (event && type冒泡 == "无")
        event->stopImmediatePropagation();
}

void MyMouseEvent::onPress(const Ref<MouseEvent>& event)
{
    if (m_isPaused || m_isDown)
        return;
    if (MainManager::_instence && MainManager::_instence->MTM) // A list stops under the finger.
        MainManager::_instence->MTM->newTween(m_target);
    m_isDown = true;
    LocalXY = { event->localX(), event->localY() };
    if (m_click)
        m_click->down = true;
    if (m_slide) {
        m_slide->起点x = m_slide->上次x = static_cast<int>(event->stageX);
        m_slide->起点y = m_slide->上次y = static_cast<int>(event->stageY);
        m_slide->开始移动 = false;
        m_slide->x速度 = m_slide->y速度 = 0;
    }
    if (const Function down = m_down)
        down(event);
    stop(event);
}

void MyMouseEvent::onMove(const Ref<MouseEvent>& event)
{
    if (m_isPaused || !m_isDown)
        return;
    if (const Function move = m_move)
        move(event);
    if (!m_slide)
        return;
    stop(event);
    Slide& slide = *m_slide;
    const int x = static_cast<int>(event->stageX), y = static_cast<int>(event->stageY);
    const int distance = static_cast<int>(std::hypot(x - slide.起点x, y - slide.起点y));
    slide.开始移动 = slide.开始移动 || distance > slide.开始移动距离;
    if (!slide.开始移动)
        return;
    if (m_click && distance > Click::farthest)
        m_click->down = false;
    const int dx = x - std::exchange(slide.上次x, x), dy = y - std::exchange(slide.上次y, y);
    slide.x速度 = MyMouseEventGpu::smoothed(slide.x速度, dx);
    slide.y速度 = MyMouseEventGpu::smoothed(slide.y速度, dy);
    GlobalXY = { double(x), double(y) };
    LocalXY = { event->localX(), event->localY() };
    if (const Function fun = slide.fun)
        fun(record({ { "类型", "移动" }, { "x", dx }, { "y", dy } }));
}

void MyMouseEvent::onRelease(const Ref<MouseEvent>& event) { end(event); }

void MyMouseEvent::onRollOut()
{
    if (m_slide && m_slide->开始移动)
        return;
    onStageRelease();
}

void MyMouseEvent::onStageRelease()
{
    if (const Function move = m_move)
        move();
    end(nullptr);
}

void MyMouseEvent::end(const Ref<MouseEvent>& event)
{
    if (m_isPaused || !m_isDown)
        return;
    const Ref<MyMouseEvent> kept = this;
    m_isDown = false;
    if (event)
        LocalXY = { event->localX(), event->localY() };
    if (const Function up = m_up)
        event ? up(event) : up();
    stop(event);
    if (m_click && std::exchange(m_click->down, false)) {
        if (const Function click = m_click->fun; click && event)
            click(event);
        return;
    }
    if (m_slide && m_slide->开始移动) {
        const auto speed = [&](double value) { return std::abs(value) >= m_slide->满足滑动速度 ? value : 0; };
        if (const Function fun = m_slide->fun)
            fun(record({ { "类型", "滑动" }, { "x", speed(m_slide->x速度) }, { "y", speed(m_slide->y速度) } }));
    }
}
