#include "net/DoMain.h"

#include "device/device.h"
#include "object/statics.h"
#include "wire/sequence.h"

REFLECT(DoMain, Object, readonly(url), readonly(ip), 回调, firstNumber);

static constexpr int mostHosts = 11;
static constexpr double tickLength = 5000; // Milliseconds

// The next search goes on behind the host that was found, which may be the one that is gone. 0 begins again.
static int currentNumber = 0;
static const Statics statics(Lifetime::Run, currentNumber, DoMain::firstNumber);

DoMain::DoMain() = default;
DoMain::~DoMain() = default;

void DoMain::construct(const Text& pattern, const Ref<Bytes>& body, const Function& onFound, const Function& onNothing)
{
    if (const int place = pattern.indexOf("?"); place >= 0) {
        m_before = pattern.substring(0, place).string();
        m_after = pattern.substring(place + 1).string();
    } else { // One host, asked once.
        m_before = pattern.string();
        m_isNumbered = false;
    }
    m_body = body ? body->data : "";
    m_onFound = onFound;
    m_onNothing = onNothing;
    for (Probe& probe : m_probes)
        start(probe);
    m_tick = Device::current().every(tickLength, [this] { tick(); });
}

Text DoMain::url() const { return m_isNumbered ? m_before + std::to_string(currentNumber) + m_after : m_before; }

Text DoMain::ip() const
{
    const Text address = url();
    return address.substring(address.indexOf("//") + 2, address.lastIndexOf(":"));
}

void DoMain::start(Probe& probe)
{
    if (m_count == (m_isNumbered ? mostHosts : 1)) {
        if (std::ranges::all_of(m_probes, [](const Probe& other) { return !other.transfer; })) {
            currentNumber = 0;
            end(m_onNothing, {});
        }
        return;
    }
    ++m_count;
    if (m_isNumbered)
        currentNumber = currentNumber == 0 ? firstNumber : nextSequenceNumber(currentNumber);
    probe.number = currentNumber;
    probe.ticks = 0;
    HttpRequest request{ .address = url().string(), .isPost = true, .body = m_body };
    // The request's callbacks keep the search alive, which nobody else holds.
    request.onDone = [self = Ref<DoMain>(this), &probe](const std::string& answer) {
        currentNumber = probe.number;
        self->回调 = Text::fromOutside(answer);
        self->end(self->m_onFound, { self->ip() });
    };
    request.onFailure = [self = Ref<DoMain>(this), &probe](const std::string&) { self->lose(probe); };
    probe.transfer = Device::current().network().request(std::move(request));
}

void DoMain::lose(Probe& probe)
{
    probe.transfer = nullptr;
    start(probe);
}

void DoMain::tick()
{
    const Ref<DoMain> self(this);
    for (Probe& probe : m_probes)
        if (probe.transfer && ++probe.ticks == 2)
            lose(probe);
}

void DoMain::end(const Function& callback, Arguments arguments)
{
    const Function called = callback;
    m_onFound = m_onNothing = nullptr;
    m_tick.stop();
    for (Probe& probe : m_probes)
        probe.transfer = nullptr;
    if (called)
        called.call(arguments);
}
