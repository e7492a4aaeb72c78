// A socket of its own, beside the one to the game server, with the same frames. Nothing waits for an answer here.

#pragma once

#include "net/FrameListeners.h"
#include "wire/frames.h"

#include <deque>

class Connection;

class MySocket final : public Object {
public:
    void construct(bool isIndependent = true);
    ~MySocket() override;
    void destroyF();

    void onConnect(const Text& address, int port);
    bool isConnect() const;
    Function Fun连接; // Gets whether the connection stands.
    Function Fun断开; // Called when the other end closes it.

    void sendMessage(int command, const Ref<Bytes>& payload, bool isSequenced = true);
    void sendUnCheckMessage(int command, const Ref<Bytes>& payload) { sendMessage(command, payload, false); }
    void sendF(const Ref<Bytes>& frame);
    void onSend缓存指令(); // Sends the last sequenced frame again.
    int Num超时重发 = 0; // How often that frame is sent again by itself when nothing comes for ten seconds.

    void addCmdListener(int command, const Function& f) { m_listeners.add(command, f); }
    void removeCmdListener(int command, const Function& f) { m_listeners.remove(command, f); }
    bool is独立 = true; // False: whole frames go to Fun数据, and none to the listeners.
    Function Fun数据;

    bool pause() const { return m_isPaused; }
    void pause(bool);

private:
    struct Message {
        int command;
        Ref<Bytes> payload;
    };

    void takeData(std::string_view bytes);
    void deliver(const Message&);
    void close();
    void awaitAnswer();
    void onTimeOut();

    std::unique_ptr<Connection> m_connection;
    FrameReader m_frames{ 0 };
    FrameListeners m_listeners;
    bool m_isPaused = false;
    std::deque<Message> m_incoming; // The messages held during a pause.
    std::string m_lastFrame;
    int m_lastCommand = -1;
    int m_resent = 0;
    unsigned m_patience = 0; // Frames to wait for an answer.
};

template <>
Class& classOf<MySocket>();
