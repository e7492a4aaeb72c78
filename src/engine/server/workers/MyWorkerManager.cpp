#include "engine/server/workers/MyWorkerManager.h"

#include "device/device.h"
#include "engine/base/tell.h"
#include "engine/server/workers/IOSWorkerTest.h"
#include "engine/server/workers/plain_values.h"
#include "object/finally.h"
#include "object/statics.h"
#include "shell/Config.h"

REFLECT(MyWorkerManager, Object, getInstance, addNewWorker, removeWorker, onSendToWorker, addEventListener,
    removeEventListener, onAddNewShareByte, onRemoveShareByte, FunLog);

static Ref<MyWorkerManager> theWorkers;
static const Statics statics(Lifetime::Restart, [] {
    if (const Ref<MyWorkerManager> former = theWorkers)
        former->destroyF();
});

Ref<MyWorkerManager> MyWorkerManager::getInstance()
{
    if (!theWorkers)
        theWorkers = make<MyWorkerManager>();
    return theWorkers;
}

void MyWorkerManager::destroyF()
{
    const Ref<MyWorkerManager> kept = this;
    if (theWorkers == this)
        theWorkers = nullptr;
    m_workers.clear();
    m_listeners.clear();
    retire();
}

void MyWorkerManager::log(Arguments pieces) const
{
    if (FunLog)
        tell(FunLog, pieces);
    else
        Config::Log(pieces);
}

// Workers

static std::unique_ptr<WorkerProgram> programNamed(std::string_view name)
{
    if (name == "IOSWorkerTest")
        return std::make_unique<IOSWorkerTest>();
    return nullptr;
}

void MyWorkerManager::addNewWorker(const Text& name, const Value& module, const Function& callback)
{
    const auto* bytes = module.as<Bytes>();
    if (!bytes && !module.isText())
        return tell(callback, { nullptr });
    if (name)
        removeWorker(name);
    if (bytes)
        return start(name, bytes->data, callback);
    const auto onLoaded = [=, self = Ref(this)](const std::optional<std::string>& bytes) {
        if (!self->isRetired())
            self->start(name, bytes.value_or(""), callback);
    };
    const Text address = module.text();
    Files& files = Device::current().files();
    if (address.startsWith("http://") || address.startsWith("https://"))
        HttpCall::start({ .address = address.string() },
            [onLoaded](const std::string* answer) { onLoaded(answer ? std::optional(*answer) : std::nullopt); });
    else
        files.readLater(
            Files::inside(files.package(), address.view().substr(address.startsWith("/"))).value_or(""), onLoaded);
}

void MyWorkerManager::start(const Text& given, const std::string& module, const Function& callback)
{
    std::unique_ptr<WorkerProgram> program = programNamed(trim(module));
    if (!program) {
        log({ "没有这个Worker：" + Text::fromOutside(module.substr(0, 100)) });
        return tell(callback, { nullptr });
    }
    const Text name = given ? given : Value(++m_lastNumber).toText();
    std::unique_ptr<WorkerThread>& worker = m_workers[name.string()];
    worker = Device::current().startWorker(std::move(program));
    worker->onMessage = [this, name](const Plain& message) { hear(name, message); };
    tell(callback, { name });
}

void MyWorkerManager::removeWorker(const Text& name) { m_workers.erase(name.string()); }

void MyWorkerManager::onSendToWorker(const Text& name, const Text& operation, const Value& value)
{
    const Plain message(std::vector<Plain>{ operation.string(), toPlain(value) });
    for (const auto& [known, worker] : m_workers)
        if (!name || name == known)
            worker->send(message);
}

bool MyWorkerManager::onAddNewShareByte(const Text& worker, const Text& property, const Value& value)
{
    const auto found = m_workers.find(worker.string());
    if (found == m_workers.end())
        return false;
    const auto* bytes = value.as<Bytes>();
    found->second->share(
        property.string(), std::make_shared<const std::string>(bytes ? bytes->data : value.text().string()));
    return true;
}

bool MyWorkerManager::onRemoveShareByte(const Text& worker, const Text& property, const Value&)
{
    const auto found = m_workers.find(worker.string());
    if (found == m_workers.end())
        return false;
    found->second->share(property.string(), nullptr);
    return true;
}

// Events

void MyWorkerManager::addEventListener(const Text& event, const Function& listener, const Value& bound, bool isOnce)
{
    const auto add = [=, this] {
        const auto isKnown = [&](const Listener& known) { return known.event == event && known.function == listener; };
        if (std::ranges::none_of(m_listeners, isKnown))
            m_listeners.push_back({ event, listener, bound, isOnce });
    };
    m_telling > 0 ? m_changes.push_back(add) : add();
}

void MyWorkerManager::removeEventListener(const Text& event, const Function& listener)
{
    const auto remove = [=, this] {
        const auto found = std::ranges::find_if(m_listeners,
            [&](const Listener& known) { return known.event == event && (!listener || known.function == listener); });
        if (found != m_listeners.end())
            m_listeners.erase(found);
    };
    m_telling > 0 ? m_changes.push_back(remove) : remove();
}

void MyWorkerManager::hear(const Text& name, const Plain& message)
{
    const Ref<MyWorkerManager> kept = this;
    Value pair;
    try {
        pair = toValue(message);
    } catch (const Error& error) {
        return log({ "ERROR", "[", name, "]Worker报错：", error.what() });
    }
    const auto* items = pair.as<List>();
    if (!items || items->length() != 2)
        return log({ pair });
    const Text event = items->at(0).toText();
    const Value value = items->at(1);
    if (std::ranges::find(m_listeners, event, &Listener::event) != m_listeners.end())
        tellListeners(event, value);
    else if (event == "Log")
        log({ value });
    else if (event == "ERROR")
        log({ "ERROR", "[", name, "]Worker报错：", value });
    else
        log({ "收到[", name, "]worker的消息：", event, ":", value });
}

void MyWorkerManager::tellListeners(const Text& event, const Value& value)
{
    ++m_telling;
    const Finally done([this] {
        if (--m_telling == 0)
            for (const auto& change : std::exchange(m_changes, {}))
                change();
    });
    for (const Listener& listener : std::vector<Listener>(m_listeners)) {
        if (listener.event != event)
            continue;
        if (listener.isOnce)
            removeEventListener(event, listener.function);
        if (listener.function.parameters() == 0 && !listener.function.isVariadic())
            tell(listener.function, {});
        else if (listener.bound.isAbsent())
            tell(listener.function, { value });
        else if (value.isAbsent())
            tell(listener.function, { listener.bound });
        else
            tell(listener.function, { listener.bound, value });
    }
}
