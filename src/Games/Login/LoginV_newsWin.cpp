#include "Games/Login/LoginV_newsWin.h"

#include "shell/Tool_ObjUtils.h"
#include "ui/MyView/LayerGpuManager.h"
#include "ui/MyView/LoadingSmall.h"
#include "ui/Tools/Tool_ViewFit.h"

REFLECT(LoginV_newsWin, Sprite);

static constexpr const char* library = "SWF_LoginNews";

void LoginV_newsWin::construct(const Function& fun)
{
    Fun = fun;
    LoadingSmall::showF();
    LayerGpuManager::instance->LayerView->addChild(this);
    m_assets = make<MySourceManagerOne>();
    m_assets->addSource(list({ list({ library, "swf" }) }), bind<&LoginV_newsWin::onLoaded>(this));
}

void LoginV_newsWin::onLoaded()
{
    LoadingSmall::removeF();
    m_window = m_assets->getSprFromSwf(library, "spr_View");
    if (!m_window) // Nothing could be closed.
        return onClose();
    addChild(m_window);
    Tool_ViewFit::onWindowFitScreen(m_window, 4);
    m_buttons = make<MyViewBtnController>(m_window, bind<&LoginV_newsWin::onClose>(this));

    const Ref<SwfSprite> news = m_assets->getSprFromSwf(library, "spr_News");
    const Ref<SwfImage> area = m_window->getImage("_layer");
    if (!news || !area)
        return;
    news->x(area->x());
    news->y(area->y());
    const Rectangle view{ 0, 0, area->width(), area->height() };
    m_window->addChildAt(news, m_window->getChildIndex(area));
    m_news = make<MySlideMC>(news, false, true, view, "min");
    m_news->setValue("透明图", area);
}

void LoginV_newsWin::onClose()
{
    const Function fun = Fun;
    dispose();
    if (fun)
        fun();
}

void LoginV_newsWin::dispose()
{
    const Ref<LoginV_newsWin> kept = this;
    Fun = nullptr;
    destroy(m_news, m_buttons, m_window, m_assets);
    Sprite::dispose();
    retire();
}
