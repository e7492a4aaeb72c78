#include "Games/Login/LoginV_vertionMc.h"

#include "Games/Login/client.h"
#include "StaticDatas/SData_IP.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(LoginV_vertionMc, Object);

void LoginV_vertionMc::construct(const Ref<SwfSprite>& spr)
{
    const Ref<SwfSprite> label = spr ? spr->getSprite("_tx") : nullptr;
    if (!label)
        return;
    m_texts = make<MyViewTXController>(label);
    const bool isTest = SData_IP::getInstance()->Dic["Name"] == "测试";
    m_texts->setText("tx_Ver", "版本号：" + clientVersion() + (isTest ? "测" : ""));
}

void LoginV_vertionMc::destroyF()
{
    destroy(m_texts);
    retire();
}
