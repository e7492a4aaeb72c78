#include "net/Net_HttpRequest.h"

#include "device/crypto.h"
#include "device/device.h"
#include "net/MyByteArray.h"
#include "shell/warn.h"

REFLECT(Net_HttpRequest, Object);

static std::string queryOf(const Value& data)
{
    if (data.isText())
        return std::string(data.view());
    std::string query;
    for (const auto& [key, value] : *data.as<Map>()) {
        query += query.empty() ? "" : "&";
        query.append(key.toText()).append("=").append(value.toText());
    }
    return query;
}

Net_HttpRequest::Net_HttpRequest() = default;
Net_HttpRequest::~Net_HttpRequest() = default;

void Net_HttpRequest::construct(
    const Text& address, const Value& data, const Function& callback, bool isPost, bool isBase64)
{
    m_callback = callback;
    HttpRequest request{ .address = address.string(), .isPost = isPost };
    if (isPost) {
        if (data.isAbsent())
            return fail("没有要上传的数据");
        if (data.isText()) {
            request.body = data.view();
        } else {
            const Ref<MyByteArray> body = make<MyByteArray>();
            body->writeF(data);
            request.body = std::move(body->data);
            request.contentType = "application/octet-stream";
        }
    } else if (!data.isAbsent()) {
        if (!data.isText() && !data.as<Map>())
            return fail("GET方式的data格式错误，必须是Object或者String格式");
        const std::string query = queryOf(data);
        request.address += address.contains("?") ? "&" : "?";
        request.address += isBase64 ? Crypto::toBase64(query) : query;
    }
    // The transfer holds the request until one of these was called.
    const Ref<Net_HttpRequest> self(this);
    request.onDone = [self](const std::string& body) { self->end(Text::fromOutside(body)); };
    request.onFailure = [self](const std::string& reason) { self->fail("neterror：" + reason); };
    try {
        m_transfer = Device::current().network().request(std::move(request));
    } catch (const Error& error) {
        fail(std::string("loader报错：") + error.what());
    }
}

void Net_HttpRequest::fail(const std::string& reason)
{
    warn({ reason });
    end(nullptr);
}

void Net_HttpRequest::end(const Value& answer)
{
    if (const Function callback = std::exchange(m_callback, nullptr))
        callback(answer);
}
