// The role's skills, and what else the game keeps for him: tags, the bag's size, fights, followers.

#include "device/device.h"
#include "engine/base/SaveLogic.h"
#include "engine/base/Util.h"
#include "engine/base/tell.h"
#include "engine/server/RoleInfo.h"
#include "engine/server/records.h"

static constexpr double uploadDelay = 100; // Milliseconds

// Skills

void RoleInfo::loadSkillRet(const Ref<List>& definitions, const Value&)
{
    m_skills = definitions;
    if (m_info)
        describeSkills();
}

void RoleInfo::learnSkill(const Value& skillID, int level, double skillPoint)
{
    if (!m_info->get("skill").as<Map>())
        m_info->set("skill", record());
    const Ref<Map> skills = m_info->get("skill").as<Map>();
    if (skills->get(skillID).isAbsent())
        skills->set(skillID, record());
    skills->get(skillID).set("lv", level);
    modifySkill(skills, skillPoint);
}

void RoleInfo::modifySkill(const Value& skillData, double num)
{
    const int change = wholeAmount(num);
    m_info->set("skill", skillData);
    describeSkills();
    m_info->set("skillPoint", std::max(0, sumOf(skillPoint(), change)));
    m_skillChange = sumOf(m_skillChange, change);
    if (!Util::httpConnect.isAbsent())
        m_skillUpload = Device::current().after(uploadDelay, [this] { sendSkills(); });
    announce(*this, EVENT_MODIFY_SKILL_POINT);
}

void RoleInfo::sendSkills()
{
    m_skillUpload.stop();
    const Value skills = Util::clone(m_info->get("skill")); // What he learns before it goes out is not paid by it.
    tellServer(request("updateSkill", { { "data", skills }, { "skillPoint", std::exchange(m_skillChange, 0) } }));
}

void RoleInfo::describeSkills()
{
    const Ref<List> described = list();
    m_info->set("skillData", described);
    const Ref<Map> learned = m_info->get("skill").as<Map>();
    if (!learned || !m_skills)
        return applyRules();
    const Ref<List> ids = learned->keys();
    for (const Value& id : ids->items) {
        const auto definition = std::find_if(m_skills->items.rbegin(), m_skills->items.rend(),
            [&](const Value& definition) { return definition["id"].looselyEquals(id); });
        const Ref<Map> skill = definition != m_skills->items.rend() ? Util::clone(*definition).as<Map>() : nullptr;
        if (!skill)
            continue;
        const Value row = skill->get("arr")[sumOf(amountOf(learned->get(id)["lv"]), -1)];
        skill->remove("arr");
        if (const auto* columns = row.as<Map>())
            for (const auto& [key, value] : *columns)
                skill->set(key, value);
        described->add(skill);
    }
    applyRules();
}

// Tags

static Text tagKey(const RoleInfo& role)
{
    return "saveJson_tag_" + role.getRoleId() + "_" + Value(Util::username).toText();
}

Ref<Map> RoleInfo::getTagObject()
{
    if (!m_tags)
        m_tags = SaveLogic::getInstance()->getObject(tagKey(*this)).as<Map>();
    if (!m_tags)
        m_tags = record();
    return m_tags;
}

void RoleInfo::setTagObj(const Ref<Map>& tags) { m_tags = tags ? tags : record(); }

void RoleInfo::setTagValue(const Text& key, const Value& value)
{
    getTagObject()->set(key, value);
    saveTagToObject();
}

void RoleInfo::saveTagToObject(double saveTime)
{
    const Ref<Map> tags = getTagObject();
    if (saveTime != 0) {
        if (!m_tagSave)
            m_tagSave = Device::current().after(saveTime, [this] { saveTagToObject(0); });
        return;
    }
    m_tagSave.stop();
    SaveLogic::getInstance()->saveObject(tagKey(*this), tags); // Else the next start would begin without them.
    tellServer(request("saveJson", { { "name", "tag" }, { "data", tags } }));
}

void RoleInfo::clearMission()
{
    getTagObject()->remove("missionObj");
    saveTagToObject(0);
}

// The bag's size

void RoleInfo::initRoleInfoRet(const Value& defaults, const Value&)
{
    const Value sheet = defaults["Sheet1"];
    const Ref<List> keys = sheet.isObject() ? sheet.object()->keys() : list();
    m_places = amountOf(sheet[keys->at(0)][0]["beibao"]);
}

// What the game gives by default may come late: a bag that was bought stays as large as it is.
int RoleInfo::maxBeibaoNum() const
{
    const Value bought = m_tags ? m_tags->get("maxBeibaoNum") : Value();
    return bought.isAbsent() ? m_places : amountOf(bought);
}

void RoleInfo::maxBeibaoNum(int places)
{
    m_places = places;
    if (m_tags)
        setTagValue("maxBeibaoNum", places);
}

// Fights and followers

void RoleInfo::modifyMap(const Value& sceneid, bool isWin)
{
    if (userMapSave.isAbsent())
        userMapSave = record();
    countFight(userMapSave, sceneid, isWin);
}

void RoleInfo::showFollower(const Value& id)
{
    const Value row = followerInfo[id][0];
    if (row.isAbsent())
        return;
    if (!m_shownFollowers)
        m_shownFollowers = list();
    if (std::ranges::any_of(m_shownFollowers->items, [&](const Value& shown) { return shown["id"] == row["id"]; }))
        return;
    m_shownFollowers->add(row);
    announce(*this, EVENT_ADD_FOLLOWER, row);
}

Ref<List> RoleInfo::getShowFollowerArr()
{
    const std::vector<Value> all = m_followers && !followerInfo.isAbsent() ? m_followers->items : std::vector<Value>();
    for (auto follower = all.rbegin(); follower != all.rend(); ++follower)
        if ((*follower)["status"].looselyEquals("1"))
            showFollower((*follower)["followerId"]);
    return m_shownFollowers;
}

void RoleInfo::addFollower(const Text& ids)
{
    const Ref<List> all = ids.characters()->split("|");
    for (int index = all->length(); index-- > 0;)
        showFollower(all->at(index));
}
