#include "Games/Models/equipment_texts.h"

#include "Games/Models/ArmorModel.h"
#include "Games/Models/PlayerMain.h"
#include "Games/Models/WeaponModel.h"
#include "Games/Models/records.h"
#include "StaticDatas/SData_Armor.h"
#include "StaticDatas/SData_Default.h"
#include "StaticDatas/SData_Skills.h"
#include "StaticDatas/SData_Weapon.h"
#include "StaticDatas/tables.h"
#include "object/numbers.h"

#include <cmath>
#include <set>

static std::vector<Map::Pair> sortedEntriesOf(const Value& values)
{
    std::vector<Map::Pair> entries = entriesOf(values);
    sortStably(entries,
        [](const Map::Pair& a, const Map::Pair& b) { return compareTexts(a.key.toText(), b.key.toText()) < 0; });
    return entries;
}

static Text number(int value) { return Value(value).toText(); }

Text jobsLineOf(const EquipmentModel& piece)
{
    const auto* jobs = piece.jobs.as<List>();
    if (!jobs)
        return "";
    const Text line = "适用职业：等级" + number(piece.lv) + "，";
    if (jobs->at(0) == -1)
        return line + "全体";
    std::set<int> named;
    Text names = "";
    for (const Value& job : *jobs) {
        const int family = job.integer() > 100 ? job.integer() / 10 : job.integer();
        if (!named.insert(family).second)
            continue;
        names += (names.isEmpty() ? "" : "，") + SData_Default::entry("职业")[family].toText();
    }
    return line + names;
}

// "+200生命", "-3%命中", "+8%生命"
static Text plainValue(const Text& name, const Value& value)
{
    const double amount = value.isText() ? leadingNumber(value.view()) : value.number();
    const bool lacksSign = SData_Default::isNeet百分比(name) && !value.toText().endsWith("%");
    return (amount >= 0 ? "+" : "") + value.toText() + (lacksSign ? "%" : "") + SData_Default::getShowValueName(name);
}

Text gemTextOf(const Value& values)
{
    Text all = "";
    for (const auto& [name, value] : sortedEntriesOf(values))
        all += (all.isEmpty() ? "" : "\n") + SData_Default::getShowValueName(name.toText()) + " +" + value.toText();
    return all;
}

static Text skillLine(const Value& id, const Value& levels)
{
    const Value skill = SData_Skills::getInstance()->Dic[id];
    return skill.isAbsent() ? Text() : "[" + skill["Name"].toText() + "]技能等级+" + levels.toText();
}

std::vector<Text> extraLinesOf(const EquipmentModel& piece)
{
    std::vector<Text> lines;
    for (const auto& [key, value] : sortedEntriesOf(piece.dicValues)) {
        const Text name = key.toText();
        if (name == "属性随等级加成") {
            for (const auto& [each, share] : entriesOf(value))
                lines.push_back(
                    "角色每级附加：" + SData_Default::getShowValueName(each.toText()) + "+" + share.toText() + "%");
        } else if (name == "技能等级增加") {
            for (const auto& [skill, levels] : entriesOf(value))
                if (const Text line = skillLine(skill, levels))
                    lines.push_back(line);
        } else {
            lines.push_back(name.startsWith("buff描述") ? value.toText() : plainValue(name, value));
        }
    }
    return lines;
}

// Sets

static Text effectLine(const Text& name, const Value& value)
{
    if (name == "属性随等级加成") {
        const std::vector<Map::Pair> shares = entriesOf(value);
        return shares.empty() ? Text("")
                              : "角色每级附加：" + SData_Default::getShowValueName(shares[0].key.toText()) + "+"
                + shares[0].value.toText();
    }
    if (name != "技能等级增加")
        return plainValue(name, value);
    for (const auto& [skill, levels] : entriesOf(value))
        if (const Text line = skillLine(skill, levels))
            return line;
    return "技能等级增加--丢失数据";
}

static bool isOfSet(const EquipmentModel* piece, bool isWeapon, const Value& id, const Value& quality)
{
    return piece && (dynamic_cast<const WeaponModel*>(piece) != nullptr) == isWeapon && piece->baseID == id.integer()
        && piece->rank >= quality.integer(); // The fight counts better ones, too.
}

std::vector<SetLine> setLinesOf(const EquipmentModel& piece)
{
    const Value set = SData_Set::getInstance()->Dic[piece.setID];
    if (piece.setID <= 0 || set.isAbsent())
        return {};
    const Ref<RoleModel> wearer = PlayerMain::getInstance()->getRoleModelByNetID(piece.RoleID);
    std::vector<SetLine> lines{ { "", true } };
    int owned = 0, needed = 0;
    const auto add = [&](const Value& id, const Value& quality, bool isWeapon) {
        ++needed;
        const Value row = isWeapon ? SData_Weapon::getInstance()->Dic[id] : SData_Armor::getInstance()->Dic[id];
        if (row.isAbsent())
            return lines.push_back({ "丢失数据", false });
        bool isOwned = isOfSet(&piece, isWeapon, id, quality);
        if (wearer && isWeapon)
            isOwned = isOwned || isOfSet(wearer->DicEquipe["武器"].as<EquipmentModel>(), isWeapon, id, quality);
        else if (wearer)
            for (const auto& [place, worn] : entriesOf(wearer->DicEquipe["防具"]))
                isOwned = isOwned || isOfSet(worn.as<EquipmentModel>(), isWeapon, id, quality);
        owned += isOwned;
        lines.push_back({ "(" + SData_Default::entry("品质名")[quality].toText() + ")" + row["名称"].toText() + "Lv"
                + row["等级"].toText(),
            isOwned });
    };
    for (const auto& [id, entry] : entriesOf(set["武器"]))
        add(id, entry["品质"], true);
    for (const auto& [place, entry] : entriesOf(set["防具"]))
        add(entry["baseid"], entry["品质"], false);
    lines[0].text = set["名称"].toText() + "(" + number(owned) + "/" + number(needed) + ")";
    for (int count = 2; count <= 6; ++count)
        for (const auto& [name, value] : sortedEntriesOf(set["效果"][count]))
            lines.push_back({ effectLine(name.toText(), value) + "(" + number(count) + "件)", owned >= count });
    return lines;
}

// The comparison

std::vector<ValueChange> changesBy(const Ref<RoleModel>& hero, const Ref<EquipmentModel>& piece)
{
    const Value before = hero->getFightRoleInfo(true)->get("属性");
    const Value after = hero->getFightRoleInfoWithEquip(list({ piece }), true)->get("属性");
    const Ref<Map> all = record();
    for (const Value& values : { before, after })
        for (const auto& [name, value] : entriesOf(values))
            if (value.isNumber() && name != "hp" && name != "mp" && !name.toText().contains("buff")
                && before[name] != after[name])
                all->set(name, true);
    std::vector<ValueChange> changes;
    for (const auto& [name, changed] : sortedEntriesOf(all)) {
        // One side may lack the value.
        const int from = before[name].isAbsent() ? 0 : before[name].integer();
        const int to = after[name].isAbsent() ? 0 : after[name].integer();
        changes.push_back({ name == "hpMax" ? Text("生命") : name.toText(), from, to - from });
    }
    return changes;
}
