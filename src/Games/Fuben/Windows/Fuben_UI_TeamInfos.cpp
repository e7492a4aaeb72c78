#include "Games/Fuben/Windows/Fuben_UI_TeamInfos.h"

#include "Games/Fuben/ViewClass_Fuben.h"
#include "Games/Models/RoleModel.h"
#include "Games/Models/records.h"
#include "StaticDatas/SData_Default.h"

REFLECT(Fuben_UI_TeamInfos, GamePanel, onRefreshF, dicValue);

void Fuben_UI_TeamInfos::construct(const Ref<SwfSprite>& place) { takePlace(place); }

void Fuben_UI_TeamInfos::onRefreshF()
{
    const auto* percentages = SData_Default::getInstance()->Dic["百分比属性"].as<List>();
    const Ref<Map> fields = controls && controls->MNum ? controls->MNum->Nums : nullptr;
    for (const auto& [field, number] : entriesOf(fields)) {
        const Text value = field.text().replaced("num_", "");
        int sum = 0;
        for (const auto& [id, hero] : entriesOf(ViewClass_Fuben::DicRoles))
            sum += hero.as<RoleModel>()->getValues(value).integer();
        dicValue.set(value, sum);
        const bool isPercentage = percentages && percentages->indexOf(value) >= 0;
        controls->setNum(field.text(), isPercentage ? Value(sum).toText() + "%" : Value(sum));
    }
}
