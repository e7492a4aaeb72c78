#include "net/MyErrorSend.h"

#include "StaticDatas/SData_IP.h"
#include "net/Net_HttpRequest.h"
#include "object/console.h"
#include "object/statics.h"
#include "shell/LSOManager.h"

REFLECT(MyErrorSend, Object, netURL, useServer, onSendF);

static const Statics statics(Lifetime::Run, MyErrorSend::netURL);

static constexpr const char* waitingKey = "报错待上传信息";
static constexpr const char* separator = "\n--------------\n";

// Cuts the part that was delivered off the reports that wait.
static Text without(const Text& waiting, const Text& delivered)
{
    if (!waiting || waiting == delivered)
        return nullptr;
    return waiting.startsWith((delivered + separator).view())
        ? Text(waiting.view().substr(delivered.view().size() + std::strlen(separator)))
        : waiting;
}

void MyErrorSend::useServer() { netURL = SData_IP::getInstance()->getHttpAddress() + "/SendError?"; }

void MyErrorSend::onSendF(const Text& report)
{
    const Text waiting = LSOManager::get(waitingKey).text();
    if (!netURL || (waiting.isEmpty() && report.isEmpty()))
        return;
    if (!netURL.contains("/SendError?"))
        netURL += "/SendError?";
    const Text all = waiting.isEmpty() ? report : waiting + separator + (report ? report : "");
    const auto onAnswer = [waiting, report](const Value& answer) {
        Console::write(Text("报错上传结果：") + answer.toText());
        // Another report may have been kept, or delivered, since this one was sent.
        const Text now = LSOManager::get(waitingKey).text();
        if (answer.isAbsent()) {
            if (!report.isEmpty())
                LSOManager::put(waitingKey, now.isEmpty() ? report : now + separator + report);
        } else if (const Text left = without(now, waiting)) {
            LSOManager::put(waitingKey, left);
        } else if (now) {
            LSOManager::del(waitingKey);
        }
    };
    make<Net_HttpRequest>(netURL, "message=" + all, onAnswer, true);
}
