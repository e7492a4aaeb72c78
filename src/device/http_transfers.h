// Requests over HTTP and HTTPS that run side by side.

#pragma once

#include "device/network.h"

#include <optional>

class Device;

class HttpTransfers {
public:
    explicit HttpTransfers(Device&);
    ~HttpTransfers();

    // For other threads: the answer as a whole, or nothing after a failure or once it is not wanted any more.
    static std::optional<std::string> loadWhole(const std::string& address, const std::function<bool()>& isWanted);

    std::unique_ptr<Transfer> start(HttpRequest);
    bool poll();

private:
    class Entry;
    class Handle;

    Device& m_device;
    void* m_multi;
    std::vector<std::shared_ptr<Entry>> m_entries;
};
