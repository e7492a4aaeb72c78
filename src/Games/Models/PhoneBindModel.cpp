#include "Games/Models/PhoneBindModel.h"

#include "StaticDatas/SData_Strings.h"
#include "net/CMD/commands.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/MyView/LoadingSmall.h"
#include "ui/MyView/MyTextInput.h"
#include "ui/Tools/AlertSmall.h"
#include "ui/Tools/AlertWindow.h"

REFLECT(PhoneBindModel, Object, myPhoneNum, FunExit);

void PhoneBindModel::construct(const Ref<Container>& spr)
{
    if (!spr)
        return;
    m_passed = spr->getChildByName("_通过");
    if (m_passed)
        m_passed->visible(false);
    m_controls = make<MyViewAllCompsController>(spr);
    m_controls->Fun_mbc_click = bind<&PhoneBindModel::onClickF>(this);
    letAsk(true);
}

void PhoneBindModel::destroyF()
{
    destroy(m_countdown, m_controls);
    m_passed = nullptr;
    FunExit = nullptr;
    retire();
}

void PhoneBindModel::onClickF(const Text& name)
{
    if (name == "btn_获取")
        askForCode();
    else if (name == "btn_确定" || name == "btn_确认")
        checkCode();
    else if (name == "btn_exit" && FunExit)
        FunExit();
}

void PhoneBindModel::letAsk(bool canAsk)
{
    if (!m_controls->MBC)
        return;
    m_controls->MBC->onVisible("btn_获取", canAsk);
    m_controls->MBC->onVisible("btn_确定", !canAsk);
}

void PhoneBindModel::setEditable(const Text& input, bool isEditable) const
{
    if (const Ref<MyTextInput> field = m_controls->MT ? m_controls->MT->getInput(input) : nullptr)
        field->setValue("可编辑", isEditable);
}

// A code for the number

void PhoneBindModel::askForCode()
{
    const Text phone = m_controls->MT->getText("txi_手机");
    if (phone.isEmpty() || is验证手机 != Idle)
        return;
    nowPhone = phone;
    if (phone.length() != 11)
        return AlertWindow::showF(SData_Strings::Alert_手机号错误);
    is验证手机 = Asking;
    const Function answer = bind<&PhoneBindModel::onConfirmed>(this);
    AlertWindow::showF(SData_Strings::Alert_确认手机, nullptr, answer, true, true, answer, false);
}

void PhoneBindModel::onConfirmed(bool isConfirmed)
{
    if (!isConfirmed) {
        is验证手机 = Idle;
        return;
    }
    setEditable("txi_手机", false);
    letAsk(false);
    LoadingSmall::showF();
    const Ref<CMD131> request = make<CMD131>();
    request->writeValue_Dic("操作", "获取验证码");
    request->writeValue_Dic("手机", nowPhone);
    request->funAddListener(bind<&PhoneBindModel::onCode>(this), true);
    request->sendF();
}

void PhoneBindModel::onCode(const Value& reply)
{
    LoadingSmall::removeF();
    if (!reply["结果"]) {
        setEditable("txi_手机", true);
        is验证手机 = Idle;
        letAsk(true);
        return AlertWindow::showF(reply["失败原因"].text());
    }
    is验证手机 = CodeSent;
    if (reply["类型"] == 1)
        AlertWindow::showF(SData_Strings::Alert_验证码发送成功);
    else if (reply["类型"] == 3)
        AlertWindow::showF(SData_Strings::Alert_验证码重用);
    if (!m_countdown) {
        countSec = 60;
        m_countdown = make<MainManagerOne>();
        m_countdown->addEnterSecondFun(bind<&PhoneBindModel::onSecond>(this));
    }
}

void PhoneBindModel::onSecond()
{
    m_controls->setNum("num_time", countSec);
    if (--countSec > 0)
        return;
    is验证手机 = Idle;
    destroy(m_countdown);
    setEditable("txi_手机", true);
    letAsk(true);
}

// The code

void PhoneBindModel::checkCode()
{
    const Text code = m_controls->MT->getText("txi_验证码");
    if (is验证手机 != CodeSent || code.isEmpty())
        return;
    destroy(m_countdown);
    is验证手机 = Checking;
    LoadingSmall::showF();
    const Ref<CMD131> request = make<CMD131>();
    request->writeValue_Dic("操作", "绑定手机");
    request->writeValue_Dic("手机", nowPhone);
    request->writeValue_Dic("验证码", code);
    request->funAddListener(bind<&PhoneBindModel::onChecked>(this), true);
    request->sendF();
}

void PhoneBindModel::onChecked(const Value& reply)
{
    LoadingSmall::removeF();
    if (reply.isAbsent() || reply["结果"] == false) {
        setEditable("txi_验证码", true);
        is验证手机 = CodeSent;
        return AlertWindow::showF(SData_Strings::Alert_验证码错误);
    }
    myPhoneNum = nowPhone;
    is验证手机 = Verified;
    setEditable("txi_验证码", false);
    if (m_passed)
        m_passed->visible(true);
    m_controls->MBC->onVisible(nullptr, false);
    m_controls->MBC->onVisible("btn_exit", true);
    m_controls->setNum("num_time", nullptr);
    AlertSmall::showF("绑定成功！");
}
