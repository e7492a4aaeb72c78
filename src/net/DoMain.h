// Finds a game server: asks hosts whose names differ by a number, five at a time, and takes the first that answers.

#pragma once

#include "device/timers.h"
#include "object/bytes.h"

#include <array>

class Transfer;

class DoMain final : public Object {
public:
    // Starts at once. `pattern` is an address with a "?" in the place of the number. One of the functions is called,
    // once: `onFound` with the host.
    void construct(const Text& pattern, const Ref<Bytes>& body, const Function& onFound, const Function& onNothing);
    DoMain();
    ~DoMain() override;

    Text url() const; // The address with the current number.
    Text ip() const; // The host in that address.
    Text 回调; // What the host answered.

    static inline int firstNumber = 1; // A setting of whoever runs the servers.

private:
    struct Probe {
        std::unique_ptr<Transfer> transfer; // Null while it asks nobody.
        int number = 0;
        int ticks = 0;
    };

    void start(Probe&);
    void lose(Probe&);
    void tick();
    void end(const Function& callback, Arguments);

    std::string m_before;
    std::string m_after;
    bool m_isNumbered = true;
    std::string m_body;
    Function m_onFound;
    Function m_onNothing;
    std::array<Probe, 5> m_probes;
    int m_count = 0; // The number of hosts tried.
    Timer m_tick;
};

template <>
Class& classOf<DoMain>();
