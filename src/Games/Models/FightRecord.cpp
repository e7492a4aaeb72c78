#include "Games/Models/FightRecord.h"

#include "Games/Models/PlayerMain.h"
#include "Games/Models/SkillModel.h"
#include "Games/Models/records.h"
#include "StaticDatas/SData_Buff.h"
#include "StaticDatas/SData_Skills.h"
#include "StaticDatas/tables.h"
#include "object/serial.h"
#include "shell/warn.h"

#include <cmath>
#include <map>

void FightRecord::changeValue(const Value& values, Text name, Value value, bool force)
{
    if (name == "生命")
        name = "hp";
    if (value.isText() && value.view().ends_with("%")) {
        name += "%";
        value = toInt32(leadingNumber(value.view()));
    }
    const Value old = values[name];
    if (old.isAbsent() || force) {
        values.set(name, deepCopy(value));
    } else if (name == "属性随等级加成" || name == "技能等级增加") {
        for (const auto& [key, more] : entriesOf(value))
            old.set(key, old[key].isAbsent() ? more : Value(old[key].number() + more.number()));
    } else if (old.isText() || value.isText()) {
        values.set(name, old.toText() + value.toText());
    } else if (!value.isAbsent()) {
        values.set(name, old.number() + value.number());
    }
}

FightRecord::FightRecord(const Ref<RoleModel>& role, const std::map<int, Ref<EquipmentModel>>& worn, bool needBuffValue)
    : m_role(role),
      m_sum(make<RoleModel>()),
      m_values(deepCopy(role->DicValues))
{
    m_sum->DicValues = m_values;
    addEquipment(worn);
    addGems();
    values->set("rm", role);
    values->set("ID", role->NetID);
    values->set("RoleID", role->baseID);
    values->set("Name", role->Name);
    values->set("Lv", role->Lv);
    values->set("baseBuff", role->baseBuff);
    values->set("属性", m_values);
    if (role->isMainRole)
        m_values.set("主角", true);
    takeOutBuffs();
    listSkills();
    listTraits();
    addLevels();
    if (needBuffValue)
        addBuffs();
    applyPercentages();
    takeState();
}

void FightRecord::addAll(const Value& more)
{
    for (const auto& [name, value] : entriesOf(more))
        changeValue(m_values, name.toText(), value);
}

void FightRecord::addEquipment(const std::map<int, Ref<EquipmentModel>>& worn)
{
    std::map<int, int> sets;
    for (const auto& [slot, piece] : worn) {
        piece->getFightValue(m_sum);
        if (piece->setID > 0)
            ++sets[piece->setID];
    }
    for (const auto& [id, count] : sets) {
        const Value effects = SData_Set::getInstance()->Dic[id]["效果"];
        for (int pieces = 2; pieces <= std::min(count, 6); ++pieces)
            addAll(effects[pieces]);
    }
}

void FightRecord::addGems()
{
    for (int row = 1; row <= 3; ++row)
        for (const auto& [socket, gem] : entriesOf(m_role->DicGem[row]))
            if (!gem.isAbsent() && gem != -1)
                addAll(SData_Item::getInstance()->Dic[gem]["效果"]);
}

void FightRecord::takeOutBuffs()
{
    for (const auto& [name, value] : entriesOf(m_values))
        if (const Text word = name.toText(); word.startsWith("武器buff") || word.startsWith("防具buff")) {
            values->set(name, value);
            m_values.as<Map>()->remove(name);
        }
}

void FightRecord::listSkills()
{
    if (m_role->DicSkills.isAbsent())
        return;
    const auto* carried = m_role->Arr_SkillEquip.as<List>();
    const SkillModel* normal = nullptr;
    std::vector<const SkillModel*> skills;
    for (const auto& [id, entry] : entriesOf(m_role->DicSkills)) {
        const auto* skill = entry.as<SkillModel>();
        if (!skill || skill->Lv == 0)
            continue;
        if (skill->isNorAtk())
            normal = skill;
        else if (skill->isPassive || !carried || carried->indexOf(skill->SID) >= 0)
            skills.push_back(skill);
    }
    // A table that orders the skills orders the normal attack, too; without a table, that attack comes first.
    const bool hasNormal = normal && normal->SID > 0, hasOrder = SData_Other::getInstance()->Dic["技能排序"].as<List>();
    if (hasNormal && hasOrder)
        skills.insert(skills.begin(), normal);
    sortStably(skills, [](const SkillModel* a, const SkillModel* b) { return SkillModel::isBefore(a->SID, b->SID); });
    if (hasNormal && !hasOrder)
        skills.insert(skills.begin(), normal);
    const Ref<List> listed = list();
    for (const SkillModel* skill : skills)
        listed->add(record({ { "id", skill->SID }, { "lv", skill->getRealLv(m_sum) } }));
    values->set("技能", listed);
}

void FightRecord::listTraits()
{
    if (m_role->Dic_Trait.isAbsent())
        return;
    const Ref<List> traits = list();
    for (const char* side : { "正面", "负面" })
        for (const auto& [id, trait] : entriesOf(m_role->Dic_Trait[side])) {
            traits->add(id.integer());
            if (const Value rage = SData_Trait::getInstance()->Dic[id]["怒气上限"]; !rage.isAbsent())
                changeValue(m_values, "怒气上限", rage);
        }
    values->set("特质", traits);
}

void FightRecord::addLevels()
{
    for (const auto& [name, percentage] : entriesOf(m_values["属性随等级加成"])) {
        const double add = std::trunc(m_role->Lv * percentage.number());
        const Value value = m_values[name];
        if (!value.isNumber())
            warn({ "无法加成的【等级加成属性】=" + name.toText() });
        else
            m_values.set(name, value.number() + add * value.number() * 0.01);
    }
    m_values.as<Map>()->remove("属性随等级加成");
    m_values.as<Map>()->remove("技能等级增加");
}

void FightRecord::addBuffs()
{
    for (const auto& [index, trait] : entriesOf(values->get("特质")))
        for (const auto& [place, id] : entriesOf(SData_Trait::getInstance()->Dic[trait]["buff"]))
            addBuff(id);
    for (const auto& [id, changes] : entriesOf(values->get("武器buff")))
        addBuff(id, changes);
    for (int position = 0; position <= 9; ++position)
        for (const auto& [id, changes] : entriesOf(values->get("防具buff" + std::to_string(position))))
            addBuff(id, changes);
    addFormationBuff();
    addPassiveSkills();
}

void FightRecord::addFormationBuff()
{
    const Ref<PlayerMain> player = PlayerMain::instance;
    if (!player || player->getRoleModelByNetID(m_role->NetID) != m_role)
        return;
    for (const auto& [seat, sitting] : entriesOf(player->Dic_Formation[1]))
        if (sitting["佣兵"].integer() == m_role->NetID) {
            const char* row = seat.integer() <= 3 ? "前排" : seat.integer() <= 6 ? "中排" : "后排";
            if (const Value buff = SData_Other::getInstance()->Dic["编队buff"][row]["buffid"]; !buff.isAbsent())
                addBuff(buff);
            return;
        }
}

void FightRecord::addPassiveSkills()
{
    for (const auto& [id, entry] : entriesOf(m_role->DicSkills))
        if (const auto* skill = entry.as<SkillModel>(); skill && skill->isPassive && skill->Lv > 0) {
            const Value passive = SData_Skills::creatSkillF(nullptr, skill->SID, skill->Lv);
            for (const Value& buff : severalOf(passive["selfBuff"]))
                addBuff(buff);
        }
}

void FightRecord::addBuff(const Value& id, const Value& changes)
{
    const Value buff = SData_Buff::getBuffByID(id, nullptr, nullptr);
    if (buff.isAbsent())
        return;
    if (!changes.isAbsent())
        buff.call("initByDic", { changes });
    if (buff["TypeAct"].toText() == SData_Buff::TypeAct_always.text())
        addAll(buff["dic_values"]);
}

void FightRecord::applyPercentages()
{
    for (const auto& [name, percentage] : entriesOf(m_values)) {
        if (!name.toText().endsWith("%"))
            continue;
        const Text plain = name.toText().slice(0, -1);
        if (const Value base = m_values[plain]; base.isNumber() && base.number() != 0)
            m_values.set(plain, base.number() + std::trunc(base.number() * percentage.number() * 0.01));
        m_values.as<Map>()->remove(name);
    }
}

void FightRecord::takeState()
{
    const int hp = m_values["hp"].integer();
    const Value now = m_role->infoTemp["hp"];
    m_values.set("hp", now.isAbsent() ? Value(hp) : now);
    m_values.set("hpMax", hp);
    const Value lasting = m_role->infoTemp["buff"];
    if (const auto* buffs = lasting.as<List>()) {
        if (buffs->length() > 0)
            values->set("上次buff", lasting);
        else
            m_role->infoTemp.as<Map>()->remove("buff");
    }
}
