#include "Games/Models/views/things/InfoWindow_Equip.h"

#include "Games/Models/PlayerMain.h"
#include "Games/Models/WeaponModel.h"
#include "Games/Models/equipment_texts.h"
#include "Games/Models/views/things/IconModel.h"
#include "Games/Models/views/things/InfoWindow_Equip_SetInfo.h"
#include "Games/Models/views/things/window_valueChange.h"
#include "assets/MySourceManager.h"
#include "net/MyErrorSend.h"
#include "shell/Config.h"
#include "ui/Tools/Tool_ViewFit.h"

REFLECT(InfoWindow_Equip, InfoWindow);

void InfoWindow_Equip::construct(const Ref<EquipmentModel>& equip, const Function& btnFun, const Ref<RoleModel>& role)
{
    m_piece = equip;
    m_hero = role;
    Config::addErrorMessage({ dynamic_cast<WeaponModel*>(equip.get()) ? "武器弹窗：bid=" : "防具弹窗：bid=",
        equip->baseID, "，nid=", equip->NetID });
    show(equip, btnFun, "spr_武器介绍",
        [](const Value& layout) { Tool_ViewFit::onWindowFitScreen(layout.to<Ref<DisplayObject>>(), 2); });
}

void InfoWindow_Equip::dispose()
{
    if (!isRetired())
        Config::clearErrorMessage();
    InfoWindow::dispose();
}

void InfoWindow_Equip::onOpen()
{
    InfoWindow::onOpen();
    const Text button = chooseButton();
    if (controls->MBC)
        for (const char* name : { "btn_装备", "btn_卸下", "btn_辨识" })
            controls->MBC->onVisible(name, button == name);
    controls->setText("tx_name", m_piece->Name);
    controls->setText("tx_type", m_piece->getTypeString());
    controls->setText("tx_职业", jobsLineOf(*m_piece));
    controls->setText("tx_属性", m_piece->getBaseValueString());
    own(make<IconModel>(m_piece, view->getSprite("_icon")));
    addLines();
    if (button == "btn_装备")
        compare();
    keepOnScreen();
}

void InfoWindow_Equip::keepOnScreen()
{
    constexpr double margin = 8;
    const double width = Config::stageScaleInfo["屏幕w"].number(), height = Config::stageScaleInfo["屏幕h"].number();
    const auto boxOf = [this] { return view->getBounds(this); };
    const double room = std::min((width - 2 * margin) / boxOf().width, (height - 2 * margin) / boxOf().height);
    if (room < 1)
        view->scale(view->scale() * room);
    const Rectangle box = boxOf();
    view->x(view->x() + std::clamp(0.0, margin - box.x, width - margin - box.right()));
    view->y(view->y() + std::clamp(0.0, margin - box.y, height - margin - box.bottom()));
}

Text InfoWindow_Equip::chooseButton()
{
    if (!Fun || m_piece->UID <= 0 || m_piece->UID != PlayerMain::getInstance()->ID)
        return nullptr;
    if (!m_piece->isChecked)
        return "btn_辨识";
    if (m_hero && m_piece->RoleID == m_hero->NetID)
        return "btn_卸下";
    return m_hero && m_piece->RoleID <= 0 && m_piece->isFitJob(m_hero->baseID) ? "btn_装备" : nullptr;
}

void InfoWindow_Equip::compare()
{
    constexpr double gap = 8;
    try {
        const Ref<window_valueChange> changes = own(make<window_valueChange>(m_hero, m_piece));
        const Rectangle box = view->getBounds(view.get());
        const Rectangle own = changes->getBounds(changes.get());
        changes->x(box.x - gap - own.right());
        changes->y(box.y - own.y);
        view->addChild(changes);
    } catch (const std::exception&) { // The details are of use without it.
        MyErrorSend::onSendF("装备弹窗报错，已被屏蔽，手动发送报错！" + Config::nowErrorMessage);
    }
}

// Lines for each value that the piece gives besides, then its set. The window grows with them, around its middle.
void InfoWindow_Equip::addLines()
{
    constexpr double lineHeight = 25;
    const Ref<SwfSprite> one = view->getSprite("one属性");
    if (!one)
        return;
    one->removeFromParent();
    const auto place = [&](const Ref<DisplayObject>& line, double height) {
        line->x(one->x());
        line->y(one->y() + HAdd);
        HAdd += height;
        view->addChild(line);
    };
    for (const Text& text : extraLinesOf(*m_piece))
        if (const Ref<SwfSprite> line = MySourceManager::getInstance()->getSprFromSwf("SWF_Default", one->classLink)) {
            own(make<MyViewAllCompsController>(line))->setText("tx_技能介绍", text);
            place(line, lineHeight);
        }
    if (m_piece->setID > 0) {
        const Ref<InfoWindow_Equip_SetInfo> set = own(make<InfoWindow_Equip_SetInfo>(m_piece));
        place(set, set->H);
    }
    if (const Ref<DisplayObject> back = view->getChildByName("_b"))
        back->height(back->height() + HAdd);
    view->y(view->y() - HAdd / 2);
}
