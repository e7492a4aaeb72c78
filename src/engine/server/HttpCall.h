// A request over HTTP. It goes on by itself, whoever holds it.

#pragma once

#include "object/class.h"

struct HttpRequest;
class Transfer;

class HttpCall final : public Object {
public:
    // `onEnd` gets the answer, or null after any failure.
    static Ref<HttpCall> start(HttpRequest, std::function<void(const std::string* answer)> onEnd);
    HttpCall();
    ~HttpCall() override;
    void close(); // Then nobody hears of it.

private:
    std::unique_ptr<Transfer> m_transfer;
};

template <>
Class& classOf<HttpCall>();
