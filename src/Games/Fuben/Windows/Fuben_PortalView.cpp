#include "Games/Fuben/Windows/Fuben_PortalView.h"

#include "Games/Fuben/Map/MAP_CompOne_Portal.h"
#include "assets/atlas/SwfMovieClip.h"
#include "ui/Tools/AlertSmall.h"

REFLECT(Fuben_PortalView, GameWindow);

Fuben_PortalView::Fuben_PortalView() = default;
Fuben_PortalView::~Fuben_PortalView() = default;

void Fuben_PortalView::construct(const Function& fun, const Ref<MAP_Item>& portal)
{
    Fun = fun;
    m_portal = portal;
    open("SWF_Fuben", "spr_V传送门");
}

bool Fuben_PortalView::isOpen() const
{
    const auto* portal = dynamic_cast<MAP_CompOne_Portal*>(m_portal->comp.get());
    return portal && portal->isTarDoorAct();
}

void Fuben_PortalView::onOpen()
{
    if (const Ref<SwfMovieClip> flag = view->getMovie("flag2"))
        flag->gotoAndStop(isOpen() ? "开" : "关");
}

void Fuben_PortalView::onButton(const Text& name)
{
    if (name == "btn_exit")
        leave(false);
    else if (name == "btn_ok" && isOpen())
        leave(true);
    else if (name == "btn_ok")
        AlertSmall::showF("需要激活另一个传送门才能使用！");
}
