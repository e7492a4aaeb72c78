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

// Nothing where no price is known; the layout's own words then stay.
Value Hospital_WinCure::price() const
{
    const Value prices = SData_Trait::getInstance()->Dic["医院"];
    if (m_operation == "锁定")
        return record({ { "券", prices["锁定券"] }, { "金币", prices["锁定金币"] } });
    const Value cure = prices[m_trait % 10]; // The last digit of an id is the trait's level.
    if (m_operation == "治疗" && !cure.isAbsent())
        return record({ { "券", cure["治疗券"] }, { "金币", cure["金币"] } });
    return nullptr;
}

void Hospital_WinCure::onPrice(const Value& price)
{
    Config::addErrorMessage({ "Hospital_WinCure:step1:", m_trait }); // Each takes the place of the one before.
    const Value table = SData_Trait::getInstance()->Dic, trait = table[m_trait];
    Config::addErrorMessage({ "Hospital_WinCure:step2:", view });
    controls->setText("tx_name", trait["名称"]);
    Config::addErrorMessage({ "Hospital_WinCure:step3:", trait });
    Config::addErrorMessage({ "Hospital_WinCure:step4:", table["医院"] });
    if (!price.isAbsent()) {
        controls->setText("tx_道具消耗", price["券"]);
        controls->setText("tx_金币需要", price["金币"]);
    }
    Config::clearErrorMessage();
}
