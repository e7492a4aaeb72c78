#include "Games/Fuben/Windows/Fuben_StatueWindow.h"

#include "display/stage.h"
#include "net/CMD/commands.h"
#include "shell/SoundManagerMy.h"

REFLECT(Fuben_StatueWindow, GameWindow, strPo, nowBuff);

void Fuben_StatueWindow::construct(const Function& fun, const Value& blessings, const Text& square)
{
    Fun = fun;
    m_blessings = blessings;
    strPo = square;
    open("SWF_Fuben", "spr_神像_V1");
}

void Fuben_StatueWindow::showLayer(bool isChosen) const
{
    for (const char* layer : { "_选项", "_操作" })
        if (const Ref<DisplayObject> child = view->getChildByName(layer))
            child->visible((layer == std::string_view("_操作")) == isChosen);
}

void Fuben_StatueWindow::onOpen()
{
    showLayer(false);
    if (const Ref<SwfSprite> choices = view->getSprite("_选项"))
        for (int number = 1; number <= 3; ++number) {
            const Ref<SwfSprite> cell = choices->getSprite("mc" + Value(number).toText());
            if (!cell)
                continue;
            const Ref<MyViewTXController> texts = make<MyViewTXController>(cell);
            texts->setText("tx_name", m_blessings[number]["描述"]);
            cell->touchGroup = true;
            whenTapped(cell, whileAlive(this, [this, number] { choose(number); }));
        }
    if (const Ref<SwfSprite> operations = view->getSprite("_操作"))
        own(make<MyViewBtnController>(operations, whileAlive(this, [this](const Text& name) {
            if (!busy())
                onButton(name);
        })));
    showExit(false);
}

void Fuben_StatueWindow::showExit(bool shows) const
{
    if (controls->MBC)
        controls->MBC->onVisible("btn_exit", shows);
    const Ref<SwfSprite> operations = view->getSprite("_操作");
    const Ref<DisplayObject> again = operations ? operations->getChildByName("btn_刷新") : nullptr,
                             exit = view->getChildByName("btn_exit");
    if (!shows || !again || !exit || !operations->visible())
        return;
    again->visible(false); // The god thinks no more: the way out takes its place.
    exit->x(operations->x() + again->x());
    exit->y(operations->y() + again->y());
}

void Fuben_StatueWindow::request(Pairs values, const Function& onDone)
{
    const Ref<CMD106> command = make<CMD106>();
    for (const auto& [key, value] : values)
        command->writeValue_Dic(key, value);
    command->writeValue_Dic("坐标", strPo);
    ask(command, onDone, whileAlive(this, [this] { showExit(true); }));
}

void Fuben_StatueWindow::choose(int number)
{
    request({ { "操作", "神像属性选择" }, { "buff", number } }, bind<&Fuben_StatueWindow::showBlessing>(this));
}

void Fuben_StatueWindow::showBlessing(const Value& reply)
{
    SoundManagerMy::getInstance()->playSound("shenxiang");
    Screen::current().coverTouches(); // The second tap of a double one would accept or refuse it unread.
    nowBuff = reply["buff"];
    showLayer(true);
    controls->setText("tx_info", "获得祝福效果：\n" + nowBuff["描述"].toText());
}

void Fuben_StatueWindow::onButton(const Text& name)
{
    if (name == "btn_exit")
        leave(false);
    else if (name == "btn_确认")
        request({ { "操作", "神像属性确认" }, { "抉择", "确认" } }, whileAlive(this, [this] { leave(true); }));
    else if (name == "btn_刷新")
        request({ { "操作", "神像属性确认" }, { "抉择", "刷新" } }, bind<&Fuben_StatueWindow::showBlessing>(this));
}
