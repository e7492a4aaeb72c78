#include "Games/Formation/Formation_RoleOne.h"

#include "Games/Models/views/heroes/standing_figure.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(Formation_RoleOne, GamePanel, setRole, stopDrag, role, drag);

static constexpr Rectangle body{ -35, -100, 70, 100 }; // The area where a finger takes hold of a hero.

Formation_RoleOne::Formation_RoleOne() = default;
Formation_RoleOne::~Formation_RoleOne() = default;

void Formation_RoleOne::construct(const Ref<SwfSprite>& seat, const Function& fun)
{
    Fun = fun;
    if (!takePlace(seat))
        return;
    drag = own(make<MyGesture_Drag>(view, bind<&Formation_RoleOne::onDrag>(this)));
    drag->recSelf = body;
    drag->pause = true;
}

void Formation_RoleOne::dispose()
{
    const Ref<Formation_RoleOne> kept = this;
    destroy(m_figure);
    role = nullptr;
    GamePanel::dispose();
}

void Formation_RoleOne::setRole(const Ref<RoleModel>& hero)
{
    destroy(m_figure);
    stopDrag(); // The finger still holds the former one.
    role = hero;
    drag->pause = !hero;
    m_figure = hero ? standingFigure(*hero) : nullptr;
    if (m_figure)
        view->addChild(m_figure);
}

void Formation_RoleOne::stopDrag() { drag->stopF(); }

void Formation_RoleOne::onDrag(const Text& phase)
{
    if (phase == "移动")
        return void(Fun(this, nullptr));
    const Point place{ x() + view->x(), y() + view->y() };
    view->x(0); // The hero returns to his seat: where he goes is for the server to say.
    view->y(0);
    if (phase == "停止")
        Fun(this, place.toValue());
}
