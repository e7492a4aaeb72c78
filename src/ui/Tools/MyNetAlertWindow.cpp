#include "ui/Tools/MyNetAlertWindow.h"

#include "object/console.h"
#include "shell/Tool_ObjUtils.h"
#include "shell/warn.h"
#include "ui/Tools/AlertSmall.h"
#include "ui/Tools/AlertWindow.h"
#include "ui/Tools/MyAscriptClass.h"

REFLECT(MyNetAlertWindow, Object);

void MyNetAlertWindow::construct(const Value& record)
{
    Console::write("收到弹窗！");
    try {
        show(record);
    } catch (const std::exception& error) {
        warn({ Text("弹窗错误:") + error.what() });
    }
}

void MyNetAlertWindow::show(const Value& record)
{
    const auto run = [&] {
        return make<MyAscriptClass>(record["funName"].text(), record["fun"].text(), Arguments{ record["funVal"] });
    };
    if (record["纯代码"]) {
        run()->runFunction("startF", {}); // The object made here lives for as long as the script keeps it.
        return;
    }
    if (const Value toast = record["小弹窗"]; !toast.isAbsent())
        return AlertSmall::showF(toast.text());
    if (!record["fun"].isAbsent())
        m_script = run();
    const Function answer = bind<&MyNetAlertWindow::onAnswer>(this);
    const Value texts = ::record({ { "title", record["标题"] } });
    const bool hasNo = record["haveNo"] == true;
    if (record["强制ORG"] == true)
        AlertWindow::showSimpleF(record["内容"].text(), texts, answer, true, hasNo, answer, false);
    else
        AlertWindow::showF(record["内容"].text(), texts, answer, true, hasNo, answer, false);
}

void MyNetAlertWindow::onAnswer(bool isOK)
{
    if (const Ref<MyAscriptClass> script = std::exchange(m_script, nullptr)) {
        script->runFunction("onRunF", { isOK });
        script->destroyF();
    }
}
