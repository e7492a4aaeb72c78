#include "net/Net_SocketCMD.h"

#include "net/MgsSocket.h"
#include "net/MyByteArray.h"
#include "shell/Config.h"
#include "shell/warn.h"

REFLECT(Net_SocketCMD, Object, writeValue_Dic, writeValueF_Arr, sendF, funAddListener, funcRemoveListener, recivedF,
    CMD, dic_SendValues, dic_GetValues, Type);

void Net_SocketCMD::construct(int cmd, bool sendsMap, bool getsMap)
{
    const Text name = objectClass().name;
    CMD = cmd != 0 ? cmd : Value(name.substring(name.lastIndexOf("CMD") + 3)).integer();
    m_sendsMap = sendsMap;
    m_getsMap = getsMap;
}

void Net_SocketCMD::destroyF()
{
    while (!m_listeners.empty())
        removeListener(m_listeners.end() - 1);
    dic_SendValues = nullptr;
    dic_GetValues = nullptr;
    retire();
}

void Net_SocketCMD::writeValue_Dic(const Value& key, const Value& value)
{
    if (!m_sendsMap)
        throw Error("不能使用该方法");
    if (!dic_SendValues)
        dic_SendValues = dictionary();
    dic_SendValues->set(key, value);
}

void Net_SocketCMD::writeValueF_Arr(const Ref<List>& list)
{
    if (m_sendsMap)
        throw Error("不能使用该方法");
    m_list = list->slice();
}

void Net_SocketCMD::sendF(bool isSequenced)
{
    if (Type)
        return;
    const Ref<MgsSocket> socket = MgsSocket::getInstance();
    if (!socket->nowFlag) {
        warn({ "Socket未连接！" });
        if (m_listeners.empty())
            return;
        Config::addErrorMessage({ "soc未连接，cmd" + std::to_string(CMD) });
        const Value failure = dictionary({ { "结果", false }, { "失败原因", "网络未连接" } });
        callListeners(m_getsMap ? failure : list({ failure }));
        Config::clearErrorMessage();
        return;
    }
    Ref<MyByteArray> payload;
    if (const Value content = m_sendsMap ? Value(dic_SendValues) : Value(m_list); content) {
        payload = make<MyByteArray>(CMD);
        payload->writeF(content);
    }
    socket->sendMessage(CMD, payload, isSequenced, Type, !m_listeners.empty());
}

void Net_SocketCMD::funAddListener(const Function& f, bool once)
{
    if (m_listeners.empty())
        MgsSocket::getInstance()->addCmdListener(CMD, bind<&Net_SocketCMD::recivedF>(this));
    m_listeners.push_back({ f, once, ++m_lastNumber });
}

void Net_SocketCMD::funcRemoveListener(const Function& f)
{
    const auto found = std::ranges::find(m_listeners, f, &Listener::function);
    if (found != m_listeners.end())
        removeListener(found);
}

void Net_SocketCMD::removeListener(std::vector<Listener>::const_iterator listener)
{
    m_listeners.erase(listener);
    if (m_listeners.empty())
        MgsSocket::getInstance()->removeCmdListener(CMD, bind<&Net_SocketCMD::recivedF>(this));
}

void Net_SocketCMD::recivedF(const Ref<Bytes>& payload)
{
    const Ref<MyByteArray> decoder = make<MyByteArray>(CMD);
    decoder->readF(payload);
    const Ref<List>& values = decoder->Arr_val;
    if (m_getsMap)
        callListeners(values->length() > 0 ? values->at(0) : nullptr);
    else
        callListeners(values);
}

void Net_SocketCMD::callListeners(const Value& value)
{
    const Ref<Net_SocketCMD> self(this); // A listener may be all that held this command.
    if (m_getsMap)
        dic_GetValues = value;
    // Listeners may come and go meanwhile. A new one gets this value too.
    for (int last = 0;;) {
        const auto next = std::ranges::find_if(m_listeners, [&](const Listener& other) { return other.number > last; });
        if (next == m_listeners.end())
            break;
        const Listener listener = *next;
        last = listener.number;
        if (listener.isOnce)
            removeListener(next);
        listener.function(value);
    }
    dic_GetValues = nullptr;
}
