#include "net/MySocket.h"

#include "device/device.h"
#include "net/CmdRand.h"
#include "object/console.h"
#include "shell/Config.h"
#include "shell/MainManager.h"
#include "shell/warn.h"
#include "wire/numbers.h"

REFLECT(MySocket, Object, onConnect, isConnect, Fun连接, Fun断开, sendMessage, sendUnCheckMessage, sendF,
    onSend缓存指令, Num超时重发, addCmdListener, removeCmdListener, is独立, Fun数据, pause);

void MySocket::construct(bool isIndependent)
{
    is独立 = isIndependent;
    m_patience = 10 * Config::playSpeedTrue;
}

MySocket::~MySocket() = default;

void MySocket::destroyF()
{
    m_connection = nullptr;
    m_listeners.clear();
    Fun连接 = Fun断开 = Fun数据 = nullptr;
    if (MainManager::_instence)
        MainManager::_instence->remove_delayFunction(bind<&MySocket::onTimeOut>(this));
    retire();
}

void MySocket::onConnect(const Text& address, int port)
{
    const auto tell = [this](bool isConnected) {
        if (const Function callback = Fun连接)
            callback(isConnected);
    };
    m_connection = Device::current().network().connect(address.string(), port);
    m_connection->onConnect = [tell] { tell(true); };
    m_connection->onFailure = [tell](const std::string&) { tell(false); };
    m_connection->onClose = [this] { close(); };
    m_connection->onData = [this](std::string_view bytes) { takeData(bytes); };
}

bool MySocket::isConnect() const { return m_connection && m_connection->isConnected(); }

void MySocket::close()
{
    if (m_connection)
        m_connection->close();
    m_frames.clear();
    if (const Function callback = Fun断开)
        callback();
}

void MySocket::takeData(std::string_view bytes)
{
    const Ref<MySocket> self(this);
    m_frames.add(bytes);
    try {
        while (const auto frame = m_frames.next()) {
            if (!is独立) {
                if (const Function callback = Fun数据)
                    callback(make<Bytes>(*frame));
                continue;
            }
            std::string_view rest = *frame;
            const int command = takeNumber<std::uint16_t>(rest);
            const Message message{ command, make<Bytes>(std::string(rest)) };
            if (command == m_lastCommand)
                m_lastCommand = -1;
            if (m_isPaused)
                m_incoming.push_back(message);
            else
                deliver(message);
        }
    } catch (const DamagedData& damage) {
        warn({ "socket数据错误：", damage.what() });
        close();
    }
}

void MySocket::deliver(const Message& message)
{
    if (Num超时重发 > 0)
        MainManager::getInstence()->remove_delayFunction(bind<&MySocket::onTimeOut>(this));
    m_listeners.call(message.command, message.payload);
}

void MySocket::pause(bool isPaused)
{
    const Ref<MySocket> self(this);
    m_isPaused = isPaused;
    while (!m_isPaused && !m_incoming.empty()) {
        const Message message = m_incoming.front();
        m_incoming.pop_front();
        deliver(message);
    }
}

void MySocket::sendMessage(int command, const Ref<Bytes>& payload, bool isSequenced)
{
    if (!isConnect())
        return;
    const std::string frame = frameToServer(
        isSequenced ? CmdRand::getInstance()->next() : 0, command, payload ? std::string_view(payload->data) : "");
    m_lastCommand = -1;
    if (isSequenced) {
        m_lastFrame = frame;
        m_lastCommand = command;
        m_resent = 0;
        awaitAnswer();
    }
    m_connection->write(frame);
}

void MySocket::sendF(const Ref<Bytes>& frame)
{
    if (isConnect())
        m_connection->write(frame->data);
}

void MySocket::onSend缓存指令()
{
    if (isConnect())
        m_connection->write(m_lastFrame);
}

void MySocket::awaitAnswer()
{
    if (Num超时重发 > 0)
        MainManager::getInstence()->add_delayFunction(bind<&MySocket::onTimeOut>(this), m_patience);
}

void MySocket::onTimeOut()
{
    if (!isConnect())
        return;
    Console::write("超时！" + std::to_string(m_lastCommand));
    if (m_resent++ < Num超时重发) {
        onSend缓存指令();
        awaitAnswer();
    } else {
        close();
    }
}
