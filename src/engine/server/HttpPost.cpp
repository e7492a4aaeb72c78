#include "engine/server/HttpPost.h"

#include "device/device.h"
#include "shell/warn.h"

REFLECT(HttpPost, Object, close);

HttpPost::HttpPost() = default;
HttpPost::~HttpPost() = default;

Ref<HttpPost> HttpPost::start(HttpRequest request, std::function<void(const std::string* answer)> onEnd)
{
    // The transfer holds the post until one of these was called.
    const Ref<HttpPost> post = make<HttpPost>();
    request.isPost = true;
    request.onDone = [post, onEnd](const std::string& answer) { onEnd(&answer); };
    request.onFailure = [post, onEnd](const std::string&) { onEnd(nullptr); };
    try {
        post->m_transfer = Device::current().network().request(std::move(request));
    } catch (const Error& error) {
        warn({ error.what() });
        onEnd(nullptr);
    }
    return post;
}

void HttpPost::close()
{
    const Ref<HttpPost> kept = this;
    m_transfer.reset();
}
