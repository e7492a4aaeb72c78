// The one connection to the game server. While a command awaits its reply, the sequenced ones after it wait in a queue.

#pragma once

#include "object/bytes.h"
#include "wire/frames.h"

#include <deque>
#include <map>
#include <memory>
#include <vector>

class Connection;

class MgsSocket final : public Object {
public:
    static constexpr const char* Event_Close = "网络断开"; // On the hub, when the connection was lost after the login.
    static inline int nowReadingCMD = -1;                  // The command whose listeners are running.
    static Ref<MgsSocket> getInstance();
    void destroyF();

    // Keeps the address and port that it was given last.
    void connectF(const Text& address = nullptr, int port = 0);
    void closeSocket();
    Text nowFlag;         // "正在连接", "连接", or null.
    Function Fun_connect; // Called once, with whether the connection stands.

    void sendMessage(int command, const Ref<Bytes>& payload, bool isSequenced = true, const Text& socketType = nullptr,
        bool expectsReply = true);
    void addCmdListener(int command, const Function& f); // It gets the payload of each frame of this command.
    void removeCmdListener(int command, const Function& f);
    int SaveCMD = -1;   // Awaits its reply.
    int timeLimite = 8; // Seconds that it may take; 0 for any time.
    int CMDHeart = 0;   // Answered here, and never passed on.

    // A lost connection answers what awaits a reply with a failure. After the login it is kept instead, and
    // onSendCache sends the very same frame over the next connection; then it calls `f`.
    bool needCloseEvent = false;
    void onSendCache(const Function& f = nullptr);

    bool pause() const { return m_isPaused; } // Holds what comes in, until the end of the pause.
    void pause(bool);

private:
    struct Frame {
        int command = -1;
        std::string bytes;
    };
    struct Incoming {
        int command;
        Ref<Bytes> payload;
    };
    struct Outgoing {
        int command;
        Ref<Bytes> payload;
        bool isSequenced;
        Text socketType;
    };
};

template <>
Class& classOf<MgsSocket>();
