// A link between applications on one device. Each says every second that it is still there.

#pragma once

#include "device/network.h"
#include "device/timers.h"
#include "object/class.h"

#include <map>

class QLocalConnect final : public Object {
public:
    static inline Text ownId = "game"; // This application's id on the device, for links that are given none.
    static Ref<QLocalConnect> getInstance(); // Hears nobody.

    // `allowArr` has the domains, "app#" and an id, of those who are heard and spoken to. `receFun` gets what they
    // send, and true; also { type: "disconnect", domain } when one has been silent for four seconds.
    void construct(const Ref<List>& allowArr = nullptr, const Function& receFun = nullptr, const Text& appId = nullptr);
    void sendToClients(const Value& o, const Text& appId = nullptr); // To one of them, or to all.
    void rece(const Value& o);
    void leave() { m_receive = nullptr; } // Its receiver has gone.

private:
    void hear(std::string_view bytes, const std::string& sender);
    void tick();

    Ref<List> m_allowed;
    Function m_receive;
    Text m_id;
    std::unique_ptr<LocalChannel> m_channel;
    std::map<std::string, double> m_heartbeats; // When each was last heard, by its id.
    Timer m_tick;
};

template <>
Class& classOf<QLocalConnect>();
