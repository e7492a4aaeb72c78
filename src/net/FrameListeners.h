// Who listens to which command of a socket.

#pragma once

#include "object/bytes.h"

#include <map>
#include <vector>

class FrameListeners {
public:
    void add(int command, const Function& f) { m_listeners[command].push_back(f); }
    void remove(int command, const Function& f) { std::erase(m_listeners[command], f); }
    void clear() { m_listeners.clear(); }

    // One that is added meanwhile does not hear of this frame, nor does one that is removed.
    void call(int command, const Ref<Bytes>& payload)
    {
        const std::vector<Function> listeners = m_listeners[command];
        for (const Function& listener : listeners)
            if (std::ranges::find(m_listeners[command], listener) != m_listeners[command].end())
                listener(payload);
    }

private:
    std::map<int, std::vector<Function>> m_listeners;
};
