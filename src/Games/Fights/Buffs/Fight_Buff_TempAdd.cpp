#include "Games/Fights/Buffs/Fight_Buff_TempAdd.h"

#include "Games/Fights/Fight_Role.h"
#include "Games/Fights/fight_words.h"
#include "Games/Models/records.h"
#include "StaticDatas/SData_Buff.h"

REFLECT(Fight_Buff_TempAdd, Fight_Buff);

void Fight_Buff_TempAdd::construct(Fight_Role* holder, const Value& row) { Fight_Buff::construct(holder, row); }

void Fight_Buff_TempAdd::checkF(const Key& key, const Value& info)
{
    if (end || !Role)
        return;
    if (key == SData_Buff::BuffCheckType_攻击后) {
        const std::vector<Map::Pair> hits = entriesOf(info);
        build(attr::暴击率2, attr::暴击率,
            std::ranges::any_of(hits, [](const Map::Pair& hit) { return hit.value["info"]["暴击"] == true; }));
    } else if (key == SData_Buff::BuffCheckType_被击后) {
        build(attr::闪避2, attr::闪避, info["hp"].isAbsent());
    }
}

void Fight_Buff_TempAdd::build(const Key& name, const Key& from, bool happened)
{
    onChangeValues("减少");
    const double more = Role->get属性(from).number() / 5;
    dic_values->set(name, happened ? 0 : orZero(dic_values->get(name)) + more);
    onChangeValues("增加");
}
