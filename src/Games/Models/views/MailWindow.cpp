#include "Games/Models/views/MailWindow.h"

#include "Games/Models/GameObjectModel.h"
#include "Games/Models/MailModel.h"
#include "Games/Models/records.h"
#include "Games/Models/views/things/IconModel.h"
#include "display/text/text_field.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/MyView/LayerGpuManager.h"
#include "ui/Tools/AlertWindow.h"

REFLECT(MailWindow, GameWindow, onList, onMail);
REFLECT(MailModelOne, GamePanel, showState, setOn, data);

MailWindow::MailWindow() = default;
MailWindow::~MailWindow() = default;

void MailWindow::construct(const Ref<MailModel>& mails, const Function& fun)
{
    Fun = fun;
    m_mails = mails;
    LayerGpuManager::instance->LayerView->addChild(this);
    if (!show("SWF_Default", "spr_邮件")) {
        AlertWindow::showF("邮件界面错误！");
        return leave();
    }
    if (const Ref<TextField> body = controls->MT->getTextField("tx_mail")) {
        const Rectangle place{ 0, 0, body->width(), body->height() };
        body->autoScale(false);
        body->wordWrap(true);
        body->autoSize("vertical");
        body->width(place.width - body->format().size); // A character that crosses the edge stays on its line.
        const Ref<Sprite> page = make<Sprite>();
        page->x(body->x());
        page->y(body->y());
        view->addChildAt(page, view->getChildIndex(body));
        page->addChild(body);
        body->x(0);
        body->y(0);
        m_page = own(make<MySlideMC>(page, false, true, place, "min", false));
    }
    m_gifts = view->getSprite("附件");
    if (m_gifts) {
        own(make<MyViewBtnController>(m_gifts, bind<&MailWindow::onButton>(this)));
        while (const Ref<SwfSprite> cell = m_gifts->getSprite("mc" + Value(m_cells.size() + 1).toText()))
            m_cells.push_back(own(make<IconModel>(nullptr, cell)));
    }
    onList();
}

void MailWindow::showText(const Text& body, const Text& validity)
{
    controls->setText("tx_mail", body);
    controls->setText("tx_time", validity);
    if (m_page) {
        m_page->checkMINXY();
        m_page->toStart();
    }
}

void MailWindow::onList()
{
    for (const Ref<MailModelOne>& row : std::exchange(m_rows, {}))
        row->destroyF();
    if (!controls->MS)
        return;
    const Ref<List> rows = list();
    for (const auto& [index, mail] : entriesOf(MailModel::Arr_mail))
        if (const Ref<SwfSprite> sprite = controls->MS->getSlideOne_ByNameFromSwf("SWF_Default", "邮件")) {
            m_rows.push_back(own(make<MailModelOne>(sprite, mail.as<MailModelDataOne>())));
            rows->add(m_rows.back());
        }
    controls->MS->renewSlideMc("邮件", list({ rows, bind<&MailWindow::onRow>(this) }));
    for (std::size_t index = 0; index < m_rows.size(); ++index)
        if (m_rows[index]->data->ID == m_mails->nowID)
            return select(static_cast<int>(index));
    showText("", ""); // The letter that was read is gone.
    if (m_gifts)
        m_gifts->visible(false);
    if (const Ref<DisplayObject> hint = view->getChildByName("_hint"))
        hint->visible(true);
}

void MailWindow::onMail(int id)
{
    for (std::size_t index = 0; index < m_rows.size(); ++index)
        if (m_rows[index]->data->ID == id) {
            m_rows[index]->showState();
            if (id == m_mails->nowID)
                select(static_cast<int>(index));
        }
}

void MailWindow::onRow(int index)
{
    if (!busy())
        select(index);
}

void MailWindow::select(int index)
{
    for (const Ref<MailModelOne>& row : m_rows)
        row->setOn(false);
    const bool isMail = index >= 0 && index < static_cast<int>(m_rows.size());
    m_mails->nowID = isMail ? m_rows[index]->data->ID : 0;
    if (!isMail)
        return;
    const Ref<MailModelOne> row = m_rows[index];
    row->setOn(true);
    if (const Ref<DisplayObject> hint = view->getChildByName("_hint"))
        hint->visible(false);
    showText(row->data->strMessage, "有效期：" + row->data->getLastTime());
    if (m_gifts)
        m_gifts->visible(row->data->hasGifts());
    if (row->data->hasGifts())
        return showGifts(*row->data);
    m_mails->onReadF();
    row->showState();
}

void MailWindow::showGifts(const MailModelDataOne& mail)
{
    if (!m_gifts)
        return;
    const auto* gifts = mail.Arr_gift.as<List>();
    for (int index = 0; index < static_cast<int>(m_cells.size()); ++index) {
        const bool isGift = index < gifts->length();
        m_cells[index]->visible(isGift);
        m_cells[index]->initF(isGift ? make<GameObjectModel>(gifts->at(index)) : nullptr);
    }
    if (const Ref<DisplayObject> mark = m_gifts->getChildByName("已领取"))
        mark->visible(mail.Flag != 0);
}

void MailWindow::onButton(const Text& name)
{
    if (busy())
        return;
    if (name == "btn_提取附件")
        m_mails->onClaimF();
    else
        GameWindow::onButton(name);
}

// A row of the list

void MailModelOne::construct(const Ref<SwfSprite>& sprite, const Ref<MailModelDataOne>& mail)
{
    data = mail;
    if (!takePlace(sprite))
        return;
    controls->setText("tx_mail", mail->Name + "\n" + mail->timeSend);
    setOn(false);
    showState();
}

static void show(const Ref<SwfSprite>& view, const char* child, bool isShown)
{
    if (const Ref<DisplayObject> found = view ? view->getChildByName(child) : nullptr)
        found->visible(isShown);
}

void MailModelOne::setOn(bool isOn) { show(view, "_on", isOn); }

void MailModelOne::showState()
{
    show(view, "_icon_close", data->Flag == 0);
    show(view, "_icon_open", data->Flag != 0);
}
