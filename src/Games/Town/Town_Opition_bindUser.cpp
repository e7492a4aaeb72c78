#include "Games/Town/Town_Opition_bindUser.h"

#include "Games/Login/new_account.h"
#include "net/CMD/commands.h"
#include "ui/Tools/AlertSmall.h"

REFLECT(Town_Opition_bindUser, AccountWindow);

void Town_Opition_bindUser::construct(const Function& fun)
{
    Fun = fun;
    open("SWF_Hall", "spr_V绑定账号");
}

void Town_Opition_bindUser::onButton(const Text& name)
{
    if (name != "btn_绑定")
        return GameWindow::onButton(name);
    if (!takeEntries())
        return;
    const Ref<CMD131> request = make<CMD131>();
    request->writeValue_Dic("操作", "绑定账号");
    request->writeValue_Dic("用户名", 账号);
    request->writeValue_Dic("密码", 密码);
    writePhone(*request);
    ask(request, bind<&Town_Opition_bindUser::netBind>(this));
}

void Town_Opition_bindUser::netBind()
{
    if (lastLogin().account == guestLogin().account) // He is no guest any more.
        saveGuest({});
    saveLogin(账号, 密码);
    AlertSmall::showF("绑定成功！");
    leave();
}
