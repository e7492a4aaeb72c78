#include "server/traveller.h"

#include "Games/Models/ArmorModel.h"
#include "Games/Models/ItemModel.h"
#include "Games/Models/WeaponModel.h"
#include "Games/Models/records.h"
#include "StaticDatas/tables.h"
#include "object/random.h"
#include "server/data.h"
#include "server/starts.h"

namespace {

std::string number(const Value& value) { return value.toText().string(); }

} // namespace

Traveller::Traveller(const std::string& start) : Explorer(start == "new" ? "1101" : start.c_str())
{
    if (start != "new")
        return;
    const Value lessons = account()["新手指引进度"];
    Starts::furnish(account(), "new", account()["uid"].integer());
    account().values->set("新手指引进度", lessons);
    server.tell("change " + writeJson(account().values));
    device.step(2);
}

void Traveller::seed(int seed, GameServer& server)
{
    Random::seed(static_cast<unsigned>(seed));
    server.random.seed(static_cast<unsigned>(seed));
}

std::string Traveller::state() const
{
    std::string text = std::to_string(player->getPlayerMainRole()->Lv) + "  " + std::to_string(player->金币) + " ";
    for (const auto& [seat, hero] : m_party)
        text += " " + std::to_string(hero->baseID) + "*" + std::to_string(hero->Star);
    return text + ", books " + std::to_string(player->getItemNumByBaseID(304)) + ", stamina "
        + std::to_string(player->体力);
}

// The town

void Traveller::prepare()
{
    claim();
    hire();
    line();
    shop();
    dress();
    learn();
    improve();
    learnMore();
}

void Traveller::claim()
{
    ask<CMD127>(R"({"操作":"领取"})");
    for (const auto& [id, task] : entriesOf(player->Dic_任务))
        if (task["进度"] == "未领取")
            ask<CMD110>(R"({"操作":"领取","任务":)" + number(id) + "}");
    const Ref<List> mails = account().mails->keys();
    for (const Value& id : *mails)
        if (const Value mail = account().mails->get(id); mail["状态"] == 0 && mail["附件"].as<List>())
            ask<CMD500>(R"({"邮件领取":{"id":)" + number(id) + "}}");
}

void Traveller::hire()
{
    report<CMD102>(R"({"操作":"点击酒馆"})");
    for (const char* pool : { "高级", "基础" })
        while (player->roles().size() < 30
            && refusal<CMD102>(std::string(R"({"操作":"单抽","类型":")") + pool + "\"}").empty()) { }
}

static double worthOf(const Ref<RoleModel>& hero)
{
    return hero->getMaxHP() / 10.0 + std::max(hero->getValues("物攻").number(), hero->getValues("魔攻").number());
}

// The strongest in front, a healer and the main hero behind, and whoever is good in between.
void Traveller::line()
{
    std::vector<Ref<RoleModel>> all = player->roles();
    std::ranges::sort(all, std::greater(), worthOf);
    const auto take = [&](const auto& isIt) -> Ref<RoleModel> {
        const auto found = std::ranges::find_if(all, isIt);
        if (found == all.end())
            return nullptr;
        const Ref<RoleModel> hero = *found;
        all.erase(found);
        return hero;
    };
    std::vector<std::pair<int, Ref<RoleModel>>> seats;
    seats.emplace_back(8, take([](const Ref<RoleModel>& hero) { return hero->isMainRole; }));
    seats.emplace_back(7, take([](const Ref<RoleModel>& hero) { return hero->baseID / 10 == 91; }));
    seats.emplace_back(
        2, take([](const Ref<RoleModel>& hero) { return hero->baseID / 10 == 81 || hero->baseID / 10 == 83; }));
    for (const int seat : { 4, 9 })
        if (static_cast<int>(seats.size()) < player->formationMaxNum)
            seats.emplace_back(seat, take([](const Ref<RoleModel>&) { return true; }));
    const Value wanted = record();
    for (const int seat : { 2, 4, 5, 6, 7, 8, 9 })
        wanted.set(seat, record({ { "佣兵", -1 } }));
    for (const auto& [seat, hero] : seats)
        if (hero)
            wanted.set(seat, record({ { "佣兵", hero->NetID } }));
    EXPECT_EQ(refusal<CMD107>(writeJson(record({ { "1", wanted } }))), "");
    gather();
}

static double worthOf(const EquipmentModel& piece, const RoleModel& hero)
{
    const bool isMage = hero.getValues("魔攻").number() > hero.getValues("物攻").number();
    double worth = 0;
    for (const auto& [name, value] : entriesOf(piece.dicBaseValue))
        if (name != (isMage ? "物攻" : "魔攻"))
            worth += value.number() / (name == "hp" ? 15 : 1);
    return worth;
}

void Traveller::dress()
{
    for (const auto& [seat, hero] : m_party)
        for (int place = 0; place <= 5; ++place) { // The weapon, then the armour.
            const Value worn = place == 0 ? hero->DicEquipe["武器"] : hero->DicEquipe["防具"][place];
            Ref<EquipmentModel> best = worn.as<EquipmentModel>();
            const auto isInParty = [&](int id) {
                return std::ranges::any_of(m_party, [&](const auto& one) { return one.second->NetID == id; });
            };
            for (const auto& [slot, thing] : entriesOf(player->Dic_背包))
                if (auto* piece = thing.as<EquipmentModel>(); piece && piece->isFitJob(hero->baseID)
                    && piece->position == place && (piece->RoleID <= 0 || !isInParty(piece->RoleID))
                    && (!best || worthOf(*piece, *hero) > worthOf(*best, *hero)))
                    best = piece;
            if (!best || best->RoleID == hero->NetID)
                continue;
            const std::string which = std::string(R"("类型":")") + (place == 0 ? "武器" : "防具") + R"(","eid":)"
                + std::to_string(best->NetID) + "}";
            if (best->isChecked || refusal<CMD103>(R"({"操作":"辨识",)" + which).empty())
                ask<CMD103>(R"({"操作":"穿上","rid":)" + std::to_string(hero->NetID) + "," + which);
        }
    const Ref<List> spare = list();
    for (const auto& [slot, thing] : entriesOf(player->Dic_背包))
        if (auto* piece = thing.as<EquipmentModel>(); piece && piece->RoleID <= 0)
            spare->add(slot.number());
    if (spare->length() > 0)
        ask<CMD104>(writeJson(record({ { "操作", "出售" }, { "位置", spare } })));
}

// The skills that the world's own parties know are learnt in their order.
void Traveller::learn()
{
    for (const auto& [mission, stage] : *Data::rules("milestones").to<Ref<Map>>())
        for (const Value& member : *stage["队伍"].to<Ref<List>>())
            for (const auto& [seat, hero] : m_party)
                if (hero->baseID / 10 == member["baseid"].integer() / 10)
                    for (const auto& [skill, level] : *member["技能"].to<Ref<Map>>()) {
                        const std::string which
                            = R"("佣兵id":)" + std::to_string(hero->NetID) + R"(,"技能id":)" + number(skill) + "}";
                        while (account()["佣兵"][hero->NetID]["拥有技能"][skill].number() < level.number()) {
                            if (!refusal<CMD114>(R"({"操作":"学习",)" + which).empty())
                                break; // The skill is learnt later.
                            ask<CMD114>(R"({"操作":"装备",)" + which);
                        }
                    }
}

// What is left, apart from the next meals, goes into the cheapest step that anybody can make.
void Traveller::learnMore()
{
    const Value rules = Data::table("SData_SkillStudy");
    std::set<std::pair<int, int>> refused;
    while (true) {
        Step best{ .price = player->金币 - mealsAhead() };
        for (const auto& [seat, hero] : m_party)
            for (const auto& [skill, level] : entriesOf(account()["佣兵"][hero->NetID]["拥有技能"])) {
                const Value own = rules[hero->baseID];
                const Value cost = level == 0 ? rules["0级技能"][skill] : own["升级消耗"][level];
                const int missing = cost["道具消耗"].integer() - player->getItemNumByBaseID(304);
                const double price = cost["金币消耗"].number() + 1000 * std::max(0, missing);
                if (!cost.isAbsent() && level.number() < own["技能等级上限"].number() && price < best.price
                    && !refused.contains({ hero->NetID, skill.integer() }))
                    best = { price, hero->NetID, skill.integer(), missing };
            }
        if (best.hero == 0)
            return;
        if (best.books > 0)
            ask<CMD118>(R"({"商品id":13,"数量":)" + std::to_string(best.books) + "}");
        const std::string which
            = R"("佣兵id":)" + std::to_string(best.hero) + R"(,"技能id":)" + std::to_string(best.skill) + "}";
        if (!refusal<CMD114>(R"({"操作":"学习",)" + which).empty())
            refused.insert({ best.hero, best.skill });
        else
            ask<CMD114>(R"({"操作":"装备",)" + which);
    }
}

void Traveller::improve()
{
    const Value pieces = Data::table("SData_RolePiece")["所需碎片"];
    for (const auto& [seat, hero] : m_party) {
        const int missing = pieces[account()["佣兵"][hero->NetID]["品质"]][hero->Star]["碎片数量"].integer()
            - player->getItemNumByBaseID(601);
        if (missing > 0 && missing * 300 < (player->金币 - mealsAhead()) / 2)
            ask<CMD118>(R"({"商品id":14,"数量":)" + std::to_string(missing) + "}");
        const Value offer = ask<CMD116>(R"({"操作":"升星","佣兵id":)" + std::to_string(hero->NetID) + "}");
        if (offer["结果"] == true)
            ask<CMD116>(R"({"操作":"特质","保留":true,"佣兵id":)" + std::to_string(hero->NetID) + R"(,"特质id":)"
                + number(offer["获得特质"][0]) + "}");
    }
    if (player->Lv < 7) // The rune board opens then.
        return;
    for (const int gem : { 521, 501, 531, 541 })
        ask<CMD112>(R"({"素材baseid":)" + std::to_string(gem) + R"(,"目标数量":1,"额外金币":0})");
    for (const auto& [seat, hero] : m_party)
        for (const int gem : { 522, 502, 532, 542, 521, 501, 531, 541 })
            for (int group = 1; group <= 3; ++group)
                for (int position = 0; position < 3; ++position)
                    if (const Ref<ItemModel> item = player->getItemByBaseID(gem);
                        item && !(hero->DicGem[group][position].number() > 0))
                        ask<CMD113>(R"({"操作":"装上","佣兵id":)" + std::to_string(hero->NetID) + R"(,"宝石id":)"
                            + std::to_string(item->NetID) + R"(,"主孔":)" + std::to_string(group) + R"(,"孔位":)"
                            + std::to_string(position) + "}");
}

void Traveller::shop()
{
    const Value bag = account()["背包"];
    if (bag["页数"].number() * bag["容量"].number() - bag["详情"].to<Ref<Map>>()->size() < 10)
        ask<CMD104>(R"({"操作":"解锁"})");

    // A meal for everybody after each fight, as long as a reserve is left.
    const double reserve = mealsAhead();
    const auto stock = [this] { return player->getItemNumByBaseID(1) + 5 * player->getItemNumByBaseID(401); };
    for (int times = 0; times < 4; ++times) { // Fresh goods are free three times a day.
        for (const auto& [id, offer] : entriesOf(player->Dic_商城["商店"]["商品"])) {
            const double price = offer["数量"].number() * offer["单价"].number();
            const bool isWanted
                = offer["类型"] == "道具" ? offer["baseid"] == 1 || offer["baseid"] == 304 : price < player->金币 / 4;
            if (isWanted && price > 0 && price < player->金币 - reserve)
                ask<CMD105>(R"({"操作":"购买","id":)" + number(id) + R"(,"数量":)" + number(offer["数量"]) + "}");
        }
        if (player->Dic_商城["免费刷新次数"] == 0)
            break;
        ask<CMD105>(R"({"操作":"刷新"})");
    }
    ask<CMD118>(R"({"商品id":7,"数量":1})"); // A book for diamonds
    while (stock() < 25 * player->Lv && player->金币 > reserve + 550)
        if (!refusal<CMD118>(R"({"商品id":8,"数量":5})").empty())
            break;
}
