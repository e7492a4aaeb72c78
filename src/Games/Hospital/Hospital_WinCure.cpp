#include "Games/Hospital/Hospital_WinCure.h"

#include "StaticDatas/tables.h"
#include "shell/Config.h"

REFLECT(Hospital_WinCure, PriceWindow, operation);

void Hospital_WinCure::construct(const Function& fun, int trait, bool isGood, bool isLocked)
{
    Fun = fun;
    m_trait = trait;
    m_operation = operation(isGood, isLocked);
    open("SWF_Hospital", !isGood ? "spr_弹窗医疗" : isLocked ? "spr_弹窗确认锁定" : "spr_弹窗确认操作");
}

void Hospital_WinCure::onOpen()
{
    Config::addErrorMessage({ "Hospital_WinCure:step1:", m_trait }); // Each takes the place of the one before.
    const Value table = SData_Trait::getInstance()->Dic, trait = table[m_trait], prices = table["医院"];
    Config::addErrorMessage({ "Hospital_WinCure:step2:", view });
    controls->setText("tx_name", trait["名称"]);
    Config::addErrorMessage({ "Hospital_WinCure:step3:", trait });
    const Value cure = prices[m_trait % 10]; // The last digit of an id is the trait's level.
    Config::addErrorMessage({ "Hospital_WinCure:step4:", prices });
    if (m_operation == "锁定") {
        controls->setText("tx_道具消耗", prices["锁定券"]);
        controls->setText("tx_金币需要", prices["锁定金币"]);
    } else if (m_operation == "治疗" && !cure.isAbsent()) {
        controls->setText("tx_道具消耗", cure["治疗券"]);
        controls->setText("tx_金币需要", cure["金币"]);
    }
    Config::clearErrorMessage();
}
