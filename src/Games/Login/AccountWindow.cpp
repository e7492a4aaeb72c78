#include "Games/Login/AccountWindow.h"

#include "Games/Login/new_account.h"
#include "net/Net_SocketCMD.h"
#include "ui/Tools/AlertWindow.h"

REFLECT(AccountWindow, GameWindow, 账号, 密码, phoneMo);

void AccountWindow::onOpen() { phoneMo = own(make<PhoneBindModel>(view->getSprite("_phone"))); }

bool AccountWindow::takeEntries()
{
    账号 = controls->MT->getText("txi_账号");
    密码 = controls->MT->getText("txi_密码");
    const Text fault = findAccountFault(账号, 密码, controls->MT->getText("txi_密码2"));
    if (fault)
        AlertWindow::showF(fault);
    return !fault;
}

void AccountWindow::writePhone(Net_SocketCMD& request) const
{
    if (phoneMo->myPhoneNum)
        request.writeValue_Dic("手机", phoneMo->myPhoneNum);
}
