// The one connection to the game server. While a command awaits its reply, the sequenced ones after it wait in a queue.

#pragma once

#include "net/FrameListeners.h"
#include "wire/frames.h"

#include <deque>

class AnimationClock;
class Connection;

class MgsSocket final : public Object {
public:
    static constexpr const char* Event_Close = "网络断开"; // The hub's event for a connection lost after the login.
    static inline int nowReadingCMD = -1; // The command whose listeners are running.
    static Ref<MgsSocket> getInstance();
    ~MgsSocket() override;
    void destroyF();

    // Keeps the address and port that it was given last.
    void connectF(const Text& address = nullptr, int port = 0);
    void closeSocket();
    Text nowFlag; // "正在连接", "连接", or null.
    Function Fun_connect; // Called once, with whether the connection stands.

    // There is no other `socketType` than null.
    void sendMessage(int command, const Ref<Bytes>& payload, bool isSequenced = true, const Text& socketType = nullptr,
        bool expectsReply = true);
    void addCmdListener(int command, const Function& f) { m_listeners.add(command, f); } // Gets each frame's payload.
    void removeCmdListener(int command, const Function& f) { m_listeners.remove(command, f); }
    int SaveCMD = -1; // The command that awaits its reply.
    int timeLimite = 8; // Seconds that a reply may take; 0 for any time.
    int CMDHeart = 0; // The command that is answered here, and never passed on.

    static constexpr const char* unreachable = "无法连接到服务器"; // Why the client itself answers with a failure.
    // A lost connection answers what awaits a reply with a failure. After the login it is kept instead, and
    // onSendCache sends the very same frame over the next connection; when all has been answered, it calls `f`.
    bool needCloseEvent = false;
    void onSendCache(const Function& f = nullptr);

    bool pause() const { return m_isPaused; } // Holds what comes in, until the end of the pause.
    void pause(bool);

private:
    struct Message {
        int command;
        Ref<Bytes> payload;
    };
    struct Frame {
        int command;
        std::string bytes;
    };

    bool isConnected() const;
    void endConnecting(bool isConnected);
    void handleClose();

    void closeOnDamage(const std::function<void()>& reading);
    void takeData(std::string_view bytes);
    void receive(const Message&);
    void deliver(const Message&);

    void send(const Message&, bool isSequenced, bool expectsReply);
    void await(const Frame&);
    void write(const std::string& frame);
    void endAwaiting();
    void stopTimeOut();
    void onTimeOut();

    std::string m_address;
    int m_port = 0;
    std::unique_ptr<Connection> m_connection;
    FrameReader m_frames{ 2 };
    FrameListeners m_listeners;
    std::string m_awaiting; // The frame of SaveCMD.
    int m_asked = 0; // The number of frames that have awaited a reply.
    Ref<AnimationClock> m_clock;
    int m_timeOut = 0;
    std::deque<Message> m_outgoing;
    bool m_isPaused = false;
    std::deque<Message> m_incoming; // The messages held during a pause.
    std::optional<Frame> m_lost; // The frame that waits for onSendCache.
    Function m_onAllSent;
};

template <>
Class& classOf<MgsSocket>();
