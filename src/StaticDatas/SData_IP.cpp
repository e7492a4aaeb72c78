#include "StaticDatas/SData_IP.h"

#include "shell/Config.h"

REFLECT(SData_IP, Object, getInstance, entry, Dic, useServer, getNowPort, getHttpAddress);

void SData_IP::useServer(const Text& address)
{
    if (address.characters()->split(":")->length() != 3)
        throw Error(address.string() + " is no server such as 127.0.0.1:53000:53002");
    s_given = address;
}

void SData_IP::construct()
{
    if (s_given) {
        const Ref<List> parts = s_given.characters()->split(":");
        Dic.set("ip", parts->at(0));
        Dic.set("端口", parts->at(1).integer());
        Dic.set("端口2", parts->at(2).integer());
    }
    if (Config::MainDevice != "易接")
        return;
    Dic.set("支付回调", getHttpAddress() + "/1sdk_pay");
    Dic.set("登陆回调", getHttpAddress() + "/1sdk_login");
}

int SData_IP::getNowPort() const { return Dic[Config::MainDevice == "H5" ? "端口3" : "端口"].integer(); }

Text SData_IP::getHttpAddress() const { return "http://" + Dic["ip"].text() + ":" + Dic["端口2"].toText(); }
