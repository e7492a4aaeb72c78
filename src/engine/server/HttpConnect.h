// The engine's requests to the game's own server: JSON over HTTP. What is asked within 300 ms goes out in one envelope,
// which is sent again until an answer names its number. Instead of the network, a server in this program can answer:
// single requests, or all of them from startVMServer() on.
//
//     Util::httpConnect = HttpConnect::getClient();

#pragma once

#include "device/timers.h"
#include "display/event.h"
#include "engine/server/HttpCall.h"
#include "object/bytes.h"

#include <map>

class VMServer;

class HttpConnect final : public EventDispatcher {
public:
    static constexpr int timeout = 30000; // Milliseconds until an envelope is sent again.
    static constexpr const char* EVENT_OTHER_RECE = "event_other_rece"; // With an answer that nobody waits for.
    static Ref<HttpConnect> client;
    static Ref<HttpConnect> getClient(); // Of the addresses in Util::clientURLArr.

    void construct(const Ref<List>& urlList);
    HttpConnect();
    ~HttpConnect() override;
    void dispose(); // Sends nothing again; all else goes on.

    void setConnects(const Ref<List>& urlList); // Takes one of them by chance. Without any, requests wait for one.
    // `receFun` gets the answer { type: "result" or "error", id, data }, `cs` and the request, which now has its `id`.
    void send(
        const Ref<Map>& request, const Function& receFun = nullptr, const Value& cs = nullptr, bool isGetLocal = false);
    void sendToServerStr(const Text& text, const Ref<List>& sendURLArr = nullptr);
    void receString(const Text& reply);
    void stop() { isStop = true; } // Holds back what would go to the network.
    void start() { isStop = false; }
    void logout() { sid = ""; }
    bool isBusy() const { return !m_queue.empty() || !m_unanswered.empty(); } // Whether something has no answer yet.
    void startVMServer();

    // Files, one after another. `retFun` gets the answer as text, "0" after a failure, and `cs`.
    Ref<HttpCall> upload(const Text& uploadServer, const Ref<Bytes>& bytes, const Text& sid, const Text& fileName,
        const Text& fileExtInfo, const Function& retFun, const Value& cs = nullptr);
    Ref<HttpCall> uploadByteArray(const Text& uploadServer, const Ref<Bytes>& bytes, const Text& sid,
        const Text& parameter, const Function& retFun, const Value& cs = nullptr, int sendType = 0);
    void deleteFile(const Text& uploadServer, const Text& sid, const Text& fileName, const Function& retFun,
        const Value& cs = nullptr);

    Text sid = ""; // The session, as the server has named it.
    Text currURL;
    int RID = 100; // The number of the last envelope.
    bool isStop = false;
    bool isVMStart = false;
    double parentSendTime = 0; // When something was last sent and received: milliseconds since 1970.
    double parentReceTime = 0;

private:
    struct Request {
        Ref<Map> request;
        Function callback;
        Value context;
        bool isLocal;
        int logouts; // How often players had logged out when it was made.
    };
    struct Envelope {
        Text text;
        double time; // When it was last sent.
        Text number;
        bool isLocal;
    };

    void checkSend();
    void sendToServer(const Ref<List>& requests, bool isLocal);
    void deliver(const Envelope&);
    void checkSendTimeout();
    void createServer();
    void take(const Value& answer);

    int m_lastRequest = 0;
    std::vector<Request> m_queue; // The oldest first.
    std::map<int, Request> m_asked; // Whoever waits for an answer, by the request's number.
    std::vector<Envelope> m_unanswered; // The oldest first.
    Timer m_batch;
    Timer m_resend;
    Ref<VMServer> m_server;
};

template <>
Class& classOf<HttpConnect>();
