// Something posted to a server. It goes on by itself, whoever holds it.

#pragma once

#include "object/class.h"

struct HttpRequest;
class Transfer;

class HttpPost final : public Object {
public:
    // `onEnd` gets the answer, or null after any failure.
    static Ref<HttpPost> start(HttpRequest, std::function<void(const std::string* answer)> onEnd);
    HttpPost();
    ~HttpPost() override;
    void close(); // Then nobody hears of it.

private:
    std::unique_ptr<Transfer> m_transfer;
};

template <>
Class& classOf<HttpPost>();
