#include "engine/server/HttpConnect.h"

#include "device/device.h"
#include "engine/base/Log.h"
#include "engine/base/SaveLogic.h"
#include "engine/base/Util.h"
#include "engine/base/tell.h"
#include "engine/server/vmserver/VMServer.h"
#include "object/json.h"
#include "object/random.h"
#include "object/statics.h"
#include "object/uri.h"
#include "shell/warn.h"

REFLECT(HttpConnect, EventDispatcher, timeout, EVENT_OTHER_RECE, client, getClient, setConnects, send, sendToServerStr,
    receString, stop, start, logout, readonly(isBusy), startVMServer, upload, uploadByteArray, deleteFile, sid, currURL,
    RID, isStop, isVMStart, parentSendTime, parentReceTime);

static constexpr double batchDelay = 300;

Ref<HttpConnect> HttpConnect::client;
static Text boundary; // Of the parts of what is uploaded; the same for the whole run.
static const Statics statics(Lifetime::Run, HttpConnect::client, boundary);

Ref<HttpConnect> HttpConnect::getClient()
{
    if (!client)
        client = make<HttpConnect>(Util::clientURLArr);
    return client;
}

HttpConnect::HttpConnect() = default;

HttpConnect::~HttpConnect()
{
    if (m_server)
        m_server->dispose();
}

void HttpConnect::construct(const Ref<List>& urlList)
{
    setConnects(urlList);
    m_resend = Device::current().every(timeout / 2, [this] { checkSendTimeout(); });
}

void HttpConnect::dispose() { m_resend.stop(); }

void HttpConnect::setConnects(const Ref<List>& urlList)
{
    currURL = urlList ? Util::getRandomStr(urlList) : Text();
    Log::debug("当前连接服务器:" + currURL);
}

// To the server

void HttpConnect::send(const Ref<Map>& request, const Function& receFun, const Value& cs, bool isGetLocal)
{
    request->set("id", ++m_lastRequest);
    m_queue.push_back({ request, receFun, cs, isGetLocal, SaveLogic::getInstance()->logouts() });
    if (!isGetLocal) {
        m_batch = Device::current().after(batchDelay, [this] { checkSend(); });
        return;
    }
    createServer();
    checkSend();
}

static bool isWritable(const Ref<Map>& request)
{
    try {
        writeJson(list({ list({ request }) })); // It lies as deep in an envelope.
        return true;
    } catch (const Error& error) {
        warn({ "A request to the engine's server: ", error.what() });
        return false;
    }
}

void HttpConnect::checkSend()
{
    if (isStop)
        return;
    m_batch.stop();
    const Ref<List> far = list(), local = list(),
                    refused = list(); // What can't be written must not hold up the others.
    for (const Request& request : std::exchange(m_queue, {})) {
        const bool isTooLate = (request.isLocal || isVMStart) // The server here stores for whoever plays now.
            && request.logouts != SaveLogic::getInstance()->logouts();
        const bool isRefused = isTooLate || !isWritable(request.request);
        (isRefused ? refused : request.isLocal ? local : far)->add(request.request);
        if (request.callback)
            m_asked[request.request->get("id").integer()] = request;
    }
    if (far->length() > 0)
        sendToServer(far, false);
    if (local->length() > 0)
        sendToServer(local, true);
    for (const Value& request : refused->items)
        take(record({ { "type", "error" }, { "id", request["id"] } }));
}

void HttpConnect::sendToServer(const Ref<List>& requests, bool isLocal)
{
    const int number = ++RID;
    const Text text = writeJson(record({ { "data", requests }, { "rid", number }, { "sid", sid } }));
    const Envelope envelope = { text, Device::current().now(), Value(number).toText(), isLocal };
    m_unanswered.push_back(envelope);
    deliver(envelope);
}

void HttpConnect::deliver(const Envelope& envelope)
{
    if (!m_server || (!isVMStart && !envelope.isLocal))
        return sendToServerStr(envelope.text);
    Log::debug("lsend:" + envelope.number);
    parentSendTime = Device::current().now();
    m_server->rece(parseJson(envelope.text)); // What it stores must not be what the sender goes on with.
}

void HttpConnect::sendToServerStr(const Text& text, const Ref<List>& sendURLArr)
{
    const Text address = sendURLArr ? Util::getRandomStr(sendURLArr) : currURL;
    if (isStop || address.isEmpty())
        return;
    Log::debug("send:" + address);
    parentSendTime = Device::current().now();
    HttpCall::start(
        { .address = address.string(), .isPost = true, .body = text.string() }, [self = Ref(this)](const auto* answer) {
            if (answer) // What fails is sent again.
                self->receString(Text::fromOutside(*answer));
        });
}

void HttpConnect::checkSendTimeout()
{
    // The oldest first: what came later may depend on it.
    const double now = Device::current().now();
    std::vector<Envelope> late;
    for (Envelope& envelope : m_unanswered)
        if (now - envelope.time >= timeout) {
            envelope.time = now;
            late.push_back(envelope);
        }
    for (const Envelope& envelope : late)
        deliver(envelope);
}

// The server in this program

void HttpConnect::createServer()
{
    if (!m_server)
        m_server = make<VMServer>([this](const Text& reply) { receString(reply); });
}

void HttpConnect::startVMServer()
{
    createServer();
    isVMStart = true;
}

// From the server

void HttpConnect::receString(const Text& reply)
{
    const Ref<HttpConnect> kept = this;
    parentReceTime = Device::current().now();
    try {
        const Value envelope = parseJson(reply);
        Log::debug("rece:" + envelope["rid"].toText());
        const auto answered = std::ranges::find(m_unanswered, envelope["rid"].toText(), &Envelope::number);
        if (answered != m_unanswered.end())
            m_unanswered.erase(answered);
        const Ref<List> answers = envelope["data"].as<List>();
        if (!answers)
            throw Error("an answer without data");
        for (int index = 0; index < answers->length(); ++index)
            take(answers->at(index));
    } catch (const Error& error) {
        warn({ "The engine's server: ", error.what() });
    }
}

void HttpConnect::take(const Value& answer)
{
    if (!answer["sid"].isAbsent())
        sid = answer["sid"].toText();
    const auto asked = m_asked.find(answer["id"].integer());
    if (asked == m_asked.end())
        return announce(*this, EVENT_OTHER_RECE, answer);
    const Request request = asked->second;
    m_asked.erase(asked);
    tell(request.callback, { answer, request.context, request.request });
}

// Files

static Ref<HttpCall> post(HttpRequest request, const Function& retFun, const Value& cs)
{
    request.isPost = true;
    return HttpCall::start(std::move(request), [retFun, cs](const std::string* answer) {
        Log::debug("rece:" + (answer ? Text::fromOutside(*answer) : Text("0")));
        tell(retFun, { answer ? Text::fromOutside(*answer) : Text("0"), cs });
    });
}

Ref<HttpCall> HttpConnect::upload(const Text& uploadServer, const Ref<Bytes>& bytes, const Text& sid,
    const Text& fileName, const Text& fileExtInfo, const Function& retFun, const Value& cs)
{
    // A name is only that; the information about it may have parameters of its own.
    return uploadByteArray(uploadServer, bytes, sid,
        "&fileName=" + encodeUri(fileName) + "&fileExtInfo=" + encodeUri(fileExtInfo, reservedInUri), retFun, cs);
}

Ref<HttpCall> HttpConnect::uploadByteArray(const Text& uploadServer, const Ref<Bytes>& bytes, const Text& sid,
    const Text& parameter, const Function& retFun, const Value& cs, int sendType)
{
    if (!boundary)
        for (int letter = 0; letter < 32; ++letter)
            boundary += std::string(1, static_cast<char>('a' + Random::below(25)));
    Log::debug("uploadURL:" + uploadServer + parameter);
    Log::debug("输出字节数:" + Value(bytes->length()).toText());
    const Text kind = sendType == 0 ? "application/octet-stream; boundary=" : "multipart/form-data; boundary=";
    return post({ .address = (uploadServer + "?sid=" + sid + parameter).string(),
                    .body = bytes->data,
                    .contentType = (kind + boundary).string() },
        retFun, cs);
}

void HttpConnect::deleteFile(
    const Text& uploadServer, const Text& sid, const Text& fileName, const Function& retFun, const Value& cs)
{
    const Text parameter = "&fileName=" + encodeUri(fileName) + "&type=delete";
    Log::debug("deleteURL:" + uploadServer + parameter);
    post({ .address = (uploadServer + "?sid=" + sid + parameter).string() }, retFun, cs);
}
