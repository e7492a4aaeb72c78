// Requests over HTTP and HTTPS that run side by side.

#pragma once

#include "device/network.h"

class Device;

class HttpTransfers {
public:
    explicit HttpTransfers(Device&);
    ~HttpTransfers();

    std::unique_ptr<Transfer> start(HttpRequest);
    bool poll();

private:
    class Entry;
    class Handle;

    Device& m_device;
    void* m_multi;
    std::vector<std::shared_ptr<Entry>> m_entries;
};
