#include "Games/Activity/ViewClass_Activity.h"

#include "Games/Activity/Activity_Buy.h"
#include "Games/Activity/Activity_LoginGift.h"
#include "Games/Activity/Activity_MonthCard.h"
#include "Games/Activity/Activity_investMoney.h"
#include "Games/Models/records.h"
#include "StaticDatas/tables.h"
#include "assets/MySourceManager.h"
#include "display/text/text_field.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/MyView/BTN_Gpu.h"

REFLECT(ViewClass_Activity, GameWindow);

void ViewClass_Activity::construct(const Function& fun)
{
    Fun = fun;
    open("SWF_Activity", "spr_活动", { "SWF_IconItem", "SWF_IconMat" });
}

void ViewClass_Activity::onOpen()
{
    makeTabs();
    takePlaces();
    if (!m_tabs.empty())
        onTab(0);
}

void ViewClass_Activity::takePlaces()
{
    m_depth = -1;
    const std::vector<Ref<DisplayObject>> children = view->children();
    for (const Ref<DisplayObject>& child : children)
        if (child->name.startsWith("V_")) {
            if (m_depth < 0)
                m_depth = view->getChildIndex(child);
            m_places[child->name.string()] = { child->classLink, child->x(), child->y() };
            child->removeFromParent(true);
        }
}

void ViewClass_Activity::makeTabs()
{
    constexpr double gap = 5;
    const Ref<BTN_Gpu> one = controls->MBC ? controls->MBC->getBtnByName("btn_分栏") : nullptr;
    if (!one)
        return;
    const Text symbol = one->MC["classLink"].text();
    const Point place{ one->x(), one->y() };
    one->removeFromParent(true);
    const Ref<List> buttons = list();
    for (const auto& [index, activity] : entriesOf(SData_Activity::getInstance()->Arr)) {
        const Ref<DisplayObject> tab = MySourceManager::getInstance()->getObjFromSwf("SWF_Activity", symbol);
        if (!tab)
            return;
        tab->name = activity["名称"].text();
        tab->x(place.x);
        tab->y(place.y + static_cast<double>(m_tabs.size()) * (tab->height() + gap));
        if (auto* sprite = dynamic_cast<SwfSprite*>(tab.get()))
            if (const Ref<TextField> text = sprite->getTextField("tx_name"))
                text->text(tab->name);
        view->addChild(tab);
        m_tabs.push_back(tab);
        buttons->add(tab);
    }
    own(make<BTNControllerGpu>(view, buttons, bind<&ViewClass_Activity::onTab>(this)));
}

void ViewClass_Activity::onTab(int index)
{
    if (busy() || index == m_open)
        return;
    m_open = index;
    destroy(m_panel);
    for (int tab = 0; tab < static_cast<int>(m_tabs.size()); ++tab)
        if (auto* sprite = dynamic_cast<SwfSprite*>(m_tabs[tab].get()))
            if (const Ref<DisplayObject> mark = sprite->getChildByName("_on"))
                mark->visible(tab == index);
    const Value activity = SData_Activity::getInstance()->Arr[index];
    const auto place = m_places.find(activity["界面"].toText().string());
    if (place == m_places.end())
        return;
    const Ref<SwfSprite> sprite = MySourceManager::getInstance()->getSprFromSwf("SWF_Activity", place->second.symbol);
    m_panel = sprite ? makePanel(activity["类型"].text(), sprite, activity) : nullptr;
    if (!m_panel)
        return;
    own(m_panel);
    m_panel->x(place->second.x);
    m_panel->y(place->second.y);
    view->addChildAt(m_panel, m_depth);
}

Ref<GamePanel> ViewClass_Activity::makePanel(
    const Text& kind, const Ref<SwfSprite>& sprite, const Value& activity) const
{
    if (kind == "签到")
        return make<Activity_LoginGift>(sprite, activity);
    if (kind == "月卡")
        return make<Activity_MonthCard>(sprite, activity);
    if (kind == "礼包")
        return make<Activity_Buy>(sprite, activity);
    return kind == "连续充值" ? Ref<GamePanel>(make<Activity_investMoney>(sprite, activity)) : nullptr;
}
