#include "Games/Fuben/dungeon_assets.h"

#include "Games/Fights/Stage/ViewClass_FightMain.h"
#include "Games/Fuben/ViewClass_Fuben.h"
#include "Games/Models/PlayerMain.h"
#include "Games/Models/SkillModel.h"
#include "Games/Models/figure_library.h"
#include "Games/Models/records.h"
#include "StaticDatas/SData_AI.h"
#include "StaticDatas/SData_Mission.h"
#include "StaticDatas/SData_Skills.h"
#include "StaticDatas/tables.h"
#include "object/random.h"
#include "shell/Config.h"

#include <set>

namespace {

// The assets, each of them once.
class Assets {
public:
    explicit Assets(const Ref<List>& entries) : m_entries(entries)
    {
        for (const Value& entry : entries->items)
            m_names.insert(entry[0].text().string());
    }

    void add(const Text& name, const char* kind)
    {
        if (name.isEmpty() || !m_names.insert(name.string()).second)
            return;
        const Ref<List> entry = list({ name, kind });
        if (kind == std::string_view("qmc"))
            entry->add(name);
        m_entries->add(entry);
    }
    void addFigure(int id, bool withSkills)
    {
        const Value face = SData_Faces::getInstance()->Dic[id];
        if (face.isAbsent())
            return;
        add(figureLibrary(id), face["skel"].isAbsent() ? "swf" : "qmc");
        if (!withSkills)
            return;
        for (const auto& [index, library] : entriesOf(face["swf资源"]))
            add(library.text(), "swf");
        for (const auto& [index, library] : entriesOf(face["skel资源"]))
            add(library.text(), "qmc");
    }
    void addSound(const Text& name) { add(name, "mp3"); }
    void addSounds(const Value& skill) // The skill's row.
    {
        addSound(skill["音效名"].text());
        addSound(skill["击中音效"].text());
    }

private:
    Ref<List> m_entries;
    std::set<std::string> m_names;
};

Value missionRow(int mission)
{
    for (const auto& [group, missions] : entriesOf(SData_Mission::getInstance()->Dic))
        if (group.number() > 0 && missions[mission].isObject())
            return missions[mission];
    return {};
}

void addLeaders(Assets& assets)
{
    for (const auto& [square, event] : entriesOf(ViewClass_Fuben::mapData["事件"])) {
        if (event["默认数据"]["Name"] != Value("怪物点"))
            continue;
        const Value id = event["EID"].isAbsent() ? event["默认数据"]["EID"] : event["EID"];
        const Value fight = SData_DungeonMonster::getInstance()->Dic[id];
        if (fight.isAbsent())
            Config::Log({ "战斗ID=" + id.toText() + "：没有找到战斗数据" });
        else
            assets.addFigure(fight["队长"].integer(), false);
    }
}

} // namespace

void addFightAssets(const Ref<List>& entries, int mission)
{
    Assets assets(entries);
    assets.add("SWF_FightView", "swf");
    assets.add("SWF_IconSkill", "swf");
    assets.add(ViewClass_FightMain::sceneryOf(mission), "swf");
    assets.addSound(ViewClass_FightMain::usualMusic());
    const Ref<PlayerMain> player = PlayerMain::getInstance();
    for (const auto& [seat, place] : entriesOf(player->Dic_Formation[1])) {
        const Ref<RoleModel> hero = player->getRoleModelByNetID(place["佣兵"].integer());
        if (!hero)
            continue;
        assets.addFigure(hero->baseID, true);
        for (const auto& [id, skill] : entriesOf(hero->DicSkills))
            if (const auto* model = skill.as<SkillModel>()) {
                assets.addSound(model->soundName);
                assets.addSound(model->soundHit);
            }
    }
    for (const auto& [index, id] : entriesOf(missionRow(mission)["怪物"])) {
        assets.addFigure(id.integer(), true);
        for (const auto& [number, rule] : entriesOf(SData_Faces::getInstance()->Dic[id]["AI"]))
            assets.addSounds(SData_Skills::getInstance()->Dic[SData_AI::getInstance()->Dic[rule]["act"]]);
    }
}

// The mission's own, if the server gives it one.
Text dungeonMusic(int mission)
{
    const char* any = Random::next() > 0.5 ? "beijing2" : "beijin";
    const Text own = missionRow(mission)["音乐"].text();
    return own ? own : Text(any);
}

Ref<List> dungeonAssets(int mission, const Text& music)
{
    const Ref<List> entries = list();
    Assets assets(entries);
    for (const char* library :
        { "SWF_Fuben", "SWF_IconHead", "SWF_IconSkill", "SWF_IconWea", "SWF_IconArm", "SWF_IconItem", "SWF_IconMat" })
        assets.add(library, "swf");
    assets.add("SWF_FubenBack" + Value(mission).toText(), "swf");
    for (const Text& sound : { music, Text("hero_lv_up"), Text("CF_Footstep1"), Text("CF_Footstep2"),
             Text("jiechujiguan"), Text("jiguan"), Text("kaixiang"), Text("chuansong"), Text("shenxiang") })
        assets.add(sound, "mp3");
    for (const char* layer : { "地面资源", "物品资源" })
        for (const auto& [id, tile] : entriesOf(ViewClass_Fuben::mapData[layer]))
            assets.add(tile["swf"].text(), "swf");
    addFightAssets(entries, mission);
    if (const Ref<RoleModel> hero = PlayerMain::getInstance()->getPlayerMainRole())
        Assets(entries).addFigure(hero->baseID, false);
    Assets leaders(entries);
    addLeaders(leaders);
    return entries;
}
