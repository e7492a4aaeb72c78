// Util's side of a worker that reads libraries in the background.

#include "engine/base/Log.h"
#include "engine/base/MessageChannel.h"
#include "engine/base/Util.h"
#include "engine/base/tell.h"
#include "object/statics.h"

#include <map>

namespace {

struct Request {
    Function onDone;
    Value context;
    Ref<List> more; // The arguments that follow the answer, in place of the context.
};

std::map<int, Request> pending;
int lastRequest = 0;
const Statics statics(
    Lifetime::Run, pending, lastRequest, Util::createWorker, Util::worker, Util::mainToWorker, Util::workerToMain);

Text slotOf(const Value& id) { return "byteArray_" + id.toText(); }

void onMessage(const Ref<Event>& event)
{
    const Value message = event->data;
    if (message["type"] == "debug")
        return Log::debug(message["value"].toText());
    Util::worker.call("setSharedProperty", { slotOf(message["id"]), nullptr });
    const auto found = pending.find(message["id"].integer());
    if (found == pending.end())
        return;
    const Request request = std::move(found->second);
    pending.erase(found);
    if (request.more) {
        request.more->unshift({ message["libObj"] });
        tell(request.onDone, std::span<const Value>(request.more->items));
    } else {
        tell(request.onDone, { message["libObj"], request.context });
    }
}

} // namespace

void Util::setWorkerByteArray(const Ref<Bytes>& module)
{
    pending.clear();
    worker = createWorker(module);
    const Ref<MessageChannel> answers = make<MessageChannel>();
    answers->addEventListener(MessageChannel::CHANNEL_MESSAGE, [](const Ref<Event>& event) { onMessage(event); });
    mainToWorker = make<MessageChannel>();
    workerToMain = answers;
    worker.call("setSharedProperty", { "mainToWorker", mainToWorker });
    worker.call("setSharedProperty", { "workerToMain", workerToMain });
    worker.call("start", {});
    module->data = {};
}

void Util::workerExec(
    const Ref<Bytes>& file, const Text& type, const Function& onDone, const Value& context, int isSyncLoad)
{
    const int id = ++lastRequest;
    pending[id] = { onDone, context, nullptr };
    worker.call("setSharedProperty", { slotOf(id), file });
    mainToWorker.call("send", { record({ { "type", type }, { "id", id }, { "isSyncLoad", isSyncLoad } }) });
}

void Util::getWorkerObject(const Value& query, const Function& onDone, const Ref<List>& more)
{
    const int id = ++lastRequest;
    if (onDone)
        pending[id] = { onDone, nullptr, more ? more : list() };
    query.set("id", id);
    mainToWorker.call("send", { query });
}
