#include "engine/server/HttpCall.h"

#include "device/device.h"
#include "shell/warn.h"

REFLECT(HttpCall, Object, close);

HttpCall::HttpCall() = default;
HttpCall::~HttpCall() = default;

Ref<HttpCall> HttpCall::start(HttpRequest request, std::function<void(const std::string* answer)> onEnd)
{
    // The transfer holds the call until one of these was called.
    const Ref<HttpCall> call = make<HttpCall>();
    request.onDone = [call, onEnd](const std::string& answer) { onEnd(&answer); };
    request.onFailure = [call, onEnd](const std::string&) { onEnd(nullptr); };
    try {
        call->m_transfer = Device::current().network().request(std::move(request));
    } catch (const Error& error) {
        warn({ error.what() });
        onEnd(nullptr);
    }
    return call;
}

void HttpCall::close()
{
    const Ref<HttpCall> kept = this;
    m_transfer.reset();
}
