#include "StaticDatas/SData_IP.h"

#include "shell/Config.h"

REFLECT(SData_IP, Object, getInstance, entry, Dic, getNowPort, getHttpAddress);

void SData_IP::construct()
{
    if (Config::MainDevice != "易接")
        return;
    Dic.set("支付回调", getHttpAddress() + "/1sdk_pay");
    Dic.set("登陆回调", getHttpAddress() + "/1sdk_login");
}

int SData_IP::getNowPort() const { return Dic[Config::MainDevice == "H5" ? "端口3" : "端口"].integer(); }

Text SData_IP::getHttpAddress() const { return "http://" + Dic["ip"].text() + ":" + Dic["端口2"].toText(); }
