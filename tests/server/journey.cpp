// A player who plays by himself, by the game's own rules and through the server's commands: is the world fair?
//
//     JOURNEYS=100 build/quick/test_server --gtest_filter=Journey.*
//     JOURNEYS="20 1502" ...
//
// plays each mission a hundred times, or one of them twenty times, and prints a table.

#include "server/served.h"

#include "Games/Fights/Fight.h"
#include "Games/Fights/Fight_Action_SkillDefault.h"
#include "Games/Fights/fight_words.h"
#include "Games/Models/AssistanceModel.h"
#include "Games/Models/ItemModel.h"
#include "Games/Models/records.h"
#include "StaticDatas/tables.h"
#include "object/random.h"
#include "object/serial.h"
#include "server/data.h"
#include "warnings.h"

#include <cmath>
#include <cstdio>

namespace {

// Heals when somebody is hurt, else strikes as hard as the rage allows.
class Player final : public FightStage {
    void choose(Fight_Role& hero) override
    {
        Value best = record({ { "跳过", true } });
        double most = 0;
        for (const Made<Fight_Action_SkillDefault>& skill : hero.skills) {
            if (!skill.call<&Fight_Action_SkillDefault::canUse>())
                continue;
            const Fight_Action_SkillDefault& row = *compiled(skill);
            const int camp = row.isAttack() ? 3 - hero.camp : hero.camp;
            const Ref<List> areas = skill.call<&Fight_Action_SkillDefault::getCanAtkArea>();
            for (const Value& slots : std::vector(areas->items)) {
                const Ref<List> targets = list();
                double need = 0;
                for (const auto& [index, slot] : entriesOf(slots))
                    if (const Ref<Fight_Role> one = hero.fight->getRoleByPostion(slot.integer(), camp);
                        one && !one->isDead) {
                        targets->add(one);
                        const double life = one->value(attr::hp), full = one->value(attr::hpMax);
                        need += row.isAttack() ? 1.2 - life / full : life < full / 2 ? 5 : 0;
                    }
                const int blows = row.isAttack() && row.Arr_AtkFrame ? row.Arr_AtkFrame->length() : 1;
                const double worth = (row.isAttack() ? row.AtkP * blows : row.pureHP) * need;
                if (targets->length() == 0 || worth <= most)
                    continue;
                most = worth;
                best = record(
                    { { "技能", skill }, { "范围", targets }, { "点击", targets->at(0).as<Fight_Role>()->Position } });
            }
        }
        hero.fight->later(0, [best] { MainManager::getInstence()->MEM->dispatchF("Fight_选择技能", best); });
    }
};

struct Result {
    int won = 0, fights = 0, rounds = 0, falls = 0;
    double life = 0, food = 0, gold = 0;
};

class Traveller : public Served {
public:
    explicit Traveller(const std::string& mission) : Served(mission.c_str()), m_mission(mission)
    {
        give(1, 401, 200);
        give(2, 1, 400);
        m_before = account().remember();
    }

    void run(int seed, Result& result)
    {
        Random::seed(static_cast<unsigned>(seed));
        server.random.seed(static_cast<unsigned>(seed));
        forget();
        ASSERT_EQ(refusal<CMD106>(R"({"操作":"进入副本","id":)" + m_mission + "}"), "");
        gather();
        const double gold = player->金币;
        const Value map = Data::rules("maps")[m_mission];
        int square = 0;
        for (const Value& fight : *map["战斗"].to<Ref<List>>()) {
            if (!win(fight, ++square, result)) {
                ask<CMD106>(R"({"操作":"关卡结算","方式":"死亡"})");
                return;
            }
            eat(result);
        }
        for (const Value& chest : *map["宝箱"].to<Ref<List>>())
            ask<CMD106>(R"({"操作":"打开宝箱","坐标":"1:)" + std::to_string(++square) + R"(","宝箱id":)"
                + chest.toText().string() + "}");
        ask<CMD106>(R"({"操作":"关卡结算","方式":"出口"})");
        ++result.won;
        result.gold += player->金币 - gold;
    }

private:
    void TestBody() override { }

    void give(int slot, int item, int count)
    {
        const Value thing = parseJson(R"({"类型":"道具","内容":{}})");
        thing["内容"].set("id", 900 + slot);
        thing["内容"].set("baseid", item);
        thing["内容"].set("数量", count);
        account().change("修改背包", record({ { 50 + slot, thing } }));
    }
    void forget() // All earlier runs.
    {
        account().restore(deepCopy(m_before));
        server.tell("change "
            + writeJson(record(
                { { "修改佣兵", account()["佣兵"] }, { "背包", account()["背包"] }, { "gold", account()["gold"] } })));
        device.step(2);
    }
    void gather()
    {
        heroes.clear();
        player->nowAssis->maxPower(100);
        player->nowAssis->nowPower(SData_Other::getInstance()->Dic["怒气初始"].integer());
        for (const auto& [seat, sitting] : entriesOf(player->Dic_Formation[1]))
            if (const Ref<RoleModel> hero = player->getRoleModelByNetID(sitting["佣兵"].integer())) {
                hero->infoTemp = record();
                const Value values = hero->getFightRoleInfo(true)->get("属性");
                player->nowAssis->maxPower(player->nowAssis->maxPower() + values["怒气上限"].integer());
                player->nowAssis->nowPower(player->nowAssis->nowPower() + values["怒气初始"].integer());
                heroes.emplace_back(seat.integer(), hero);
            }
    }
    static Value fighter(const Ref<RoleModel>& model, const Value& id, int camp, int slot)
    {
        const Ref<Map> fighter = model->getFightRoleInfo();
        fighter->set("ID", id);
        fighter->set("阵营", camp);
        fighter->set("位置", slot);
        return fighter;
    }

    bool win(const Value& id, int square, Result& result)
    {
        const std::string place = R"("坐标":"0:)" + std::to_string(square) + "\"";
        const Value start = ask<CMD106>(R"({"操作":"战斗开始",)" + place + R"(,"怪物":)" + id.toText().string() + "}");
        const Ref<List> fighters = list();
        for (const auto& [slot, monster] : entriesOf(start["怪物"])) {
            const Ref<RoleModel> model = make<RoleModel>();
            model->initRoleInfo(monster);
            fighters->add(fighter(model, "E" + slot.toText(), 2, slot.integer()));
        }
        for (const auto& [seat, hero] : heroes)
            if (hero->getFightNowHP() > 0)
                fighters->add(fighter(hero, hero->NetID, 1, seat == 2 ? 1 : seat - 2));
        const Ref<Fight> fight = make<Fight>(record({ { "role", fighters } }));
        Player player;
        fight->start(player);
        fight->run(200);

        const Value lives = record();
        double life = 0, full = 0;
        for (const auto& [seat, hero] : heroes) {
            const Ref<Fight_Role> one = fight->getRole(hero->NetID);
            const double left = one ? std::max(0, one->value(attr::hp)) : 0;
            hero->infoTemp = record({ { "hp", left } });
            hero->onRefreshTempInfos();
            lives.set(hero->NetID, hero->infoTemp["hp"]);
            life += left;
            full += hero->getMaxHP();
            result.falls += one && one->isDead;
        }
        result.life += life / full;
        result.rounds += fight->rounds;
        ++result.fights;
        const bool isWin = fight->isWin;
        fight->destroyF();
        ask<CMD106>(R"({"操作":"战斗结束",)" + place + R"(,"战斗结果":)" + (isWin ? "true" : "false") + R"(,"hp":)"
            + writeJson(lives) + "}");
        return isWin;
    }

    // Until everybody has two thirds of his life.
    void eat(Result& result)
    {
        const auto price = [](int item) { return 2 * Data::table("SData_Misc")[item]["售价"].number(); };
        for (const auto& [seat, hero] : heroes) {
            if (hero->getFightNowHP() <= 0) {
                const int bread = player->getItemNumByBaseID(1);
                ask<CMD106>(R"({"操作":"复活佣兵","佣兵id":)" + std::to_string(hero->NetID) + "}");
                result.food += price(1) * (bread - player->getItemNumByBaseID(1));
            }
            const double missing = hero->getMaxHP() * 0.66 - hero->getFightNowHP();
            if (missing <= 0)
                continue;
            const int meals = static_cast<int>(std::ceil(missing / 3000));
            EXPECT_EQ(refusal<CMD122>(R"({"操作":"使用道具","mid":901,"rid":)" + std::to_string(hero->NetID)
                          + R"(,"数量":)" + std::to_string(meals) + "}"),
                "");
            result.food += price(401) * meals;
        }
    }

    const std::string m_mission;
    Value m_before;
    std::vector<std::pair<int, Ref<RoleModel>>> heroes;
};

} // namespace

// Without being asked for more, only the legends at the end of each floor are tried.
TEST(Journey, APreparedPartyPassesEveryMission)
{
    const char* wanted = std::getenv("JOURNEYS");
    char only[8] = "";
    int times = 3;
    if (wanted)
        std::sscanf(wanted, "%d %7s", &times, only);
    if (wanted)
        std::puts("mission  won  rounds  life  falls   food   gold");
    const Value floors = Data::table("SData_Dungeon"), letters = Data::rules("letters");
    for (const auto& [floor, missions] : *floors.to<Ref<Map>>())
        for (const auto& [mission, row] : *missions.to<Ref<Map>>()) {
            if (floor == "副本解锁" || (!wanted && (mission == "1102" || letters[mission].isAbsent())))
                continue;
            Result result;
            const std::string id = mission.toText().string();
            if (*only && id != only)
                continue;
            Traveller traveller(id);
            for (int seed = 1; seed <= times; ++seed)
                traveller.run(seed, result);
            if (wanted)
                std::printf("%s    %3d%% %7.1f %4.0f%% %6.1f %6.0f %6.0f  %s\n", id.c_str(), 100 * result.won / times,
                    1.0 * result.rounds / result.fights, 100 * result.life / result.fights, 1.0 * result.falls / times,
                    result.food / times, result.won ? result.gold / result.won : 0,
                    row["名称"].toText().string().c_str());
            EXPECT_GT(result.won * 3, times) << id << " is too hard";
        }
}
