// One request over HTTP. It starts at once.

#pragma once

#include "object/class.h"

class Transfer;

class Net_HttpRequest final : public Object {
public:
    // `callback` gets the text of the answer, or null after any failure. What is posted is a text as it stands, or the
    // encoding of any other value; else a text or map becomes the address's query.
    void construct(const Text& address, const Value& data, const Function& callback = nullptr, bool isPost = false,
        bool isBase64 = false);
    Net_HttpRequest();
    ~Net_HttpRequest() override;

private:
    void end(const Value& answer);
    void fail(const std::string& reason);

    Function m_callback;
    std::unique_ptr<Transfer> m_transfer;
};

template <>
Class& classOf<Net_HttpRequest>();
