#include "StaticDatas/SData_IP.h"

#include "shell/Config.h"

REFLECT(SData_IP, Object, getInstance, entry, Dic, getNowPort);

void SData_IP::construct()
{
    if (Config::MainDevice != "易接")
        return;
    const Text server = "http://" + Dic["ip"].text() + ":" + Dic["端口2"].toText();
    Dic.set("支付回调", server + "/1sdk_pay");
    Dic.set("登陆回调", server + "/1sdk_login");
}

int SData_IP::getNowPort() const { return Dic[Config::MainDevice == "H5" ? "端口3" : "端口"].integer(); }
