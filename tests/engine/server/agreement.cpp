// The role's record on one end of a bad network, the server with its store on the other.

#include "engine/base/Util.h"
#include "engine/server/HttpConnect.h"
#include "engine/server/RoleInfo.h"
#include "engine/server/vmserver/GetRoleInfo.h"
#include "engine/server/vmserver/VMServer.h"
#include "far_server.h"
#include "object/json.h"
#include "object/random.h"

namespace {

struct Agreement : LoadedAssets {
    Agreement()
    {
        server.answer = [this](const std::string& post) -> std::optional<std::string> {
            const double luck = isBad ? Random::next() : 1;
            if (luck < 0.1)
                return std::nullopt; // Lost on the way there,
            answer.clear();
            store->rece(parseJson(post));
            if (luck < 0.2)
                return std::nullopt; // or on the way back,
            if (luck < 0.3)
                twice.push_back(answer);
            return answer;
        };
        Util::clientURLArr = list({ server.address("/") });
        Util::httpConnect = HttpConnect::getClient();
        store->rece(parseJson(R"({"data": [{"type": "registerRole", "id": 1, "roleName": "阿", "job": 1},
            {"type": "modifyGold", "id": 2, "gold": 5000}, {"type": "modifyRole", "id": 3, "data": {"skillPoint": 9}}]})"));
        const Ref<Map> levels = record();
        for (int level = 1; level <= 100; ++level)
            levels->set(level, list({ record({ { "exp", 1000 }, { "skill_point", 2 } }) }));
        role->receUserLevelInfo(levels);
        role->setValue(Util::clone(stored->getRoleInfo()).to<Ref<Map>>());
        role->prop = parseJson(R"({"meat": {"money": 10}, "gem": {"money": 300}})");
        role->wuqi = parseJson(R"({"axe": {"money": 80, "position": "1|2"}, "hat": {"money": 50, "position": "2|3"}})");
    }

    void act()
    {
        const Ref<List> pieces = role->equip() ? role->equip() : list();
        const Value piece = pieces->length() > 0 ? pieces->at(Random::below(pieces->length()))["id"] : Value("none");
        const char* const thing = Random::below(2) ? "meat" : "gem";
        const char* const kind = Random::below(2) ? "axe" : "hat";
        switch (Random::below(11)) {
        case 0:
        case 1:
            role->buyItem(thing, 1 + Random::below(5));
            break;
        case 2:
            role->sellItem(thing, 1 + Random::below(5));
            break;
        case 3:
            role->buyEquip(kind);
            break;
        case 4:
            role->sellEquip(piece);
            break;
        case 5:
            role->setEquip(Random::below(3) ? piece : Value(""), 1 + Random::below(3));
            break;
        case 6:
            role->learnSkill(
                Random::below(5), 1 + Random::below(9), -Random::below(3)); // He has too few points for all.
            break;
        case 7:
            role->setRoleName(Value(Random::below(1000)).toText());
            break;
        case 8:
            role->modifyGold(7);
            won += 7;
            break;
        case 9:
            role->addTotalExp(Random::below(500) - 100);
            break;
        case 10: // The game tells of its fights itself.
            role->addItem("meat", 2);
            role->modifyGold(7, false);
            HttpConnect::getClient()->send(parseJson(
                R"({"type": "fightFin", "sceneid": "wood", "isWin": true, "money": 7, "propArr": [{"id": "meat", "num": 2}]})")
                                               .to<Ref<Map>>());
            won += 27;
            break;
        }
    }

    // Things and worn equipment, in any order, and what else both ends have.
    static std::string all(const Value& role, const Ref<List>& things, const Ref<List>& pieces)
    {
        std::set<std::string> found;
        for (const char* key : { "gold", "skillPoint", "skill", "roleName", "totalExp" })
            found.insert(key + writeJson(role[key]));
        for (const Value& thing : things->items)
            found.insert(thing["itemId"].text().string() + writeJson(thing["num"]));
        for (const Value& piece : pieces->items)
            found.insert(writeJson(list({ piece["id"], piece["equipId"], piece["position"].integer() })));
        std::string text;
        for (const std::string& one : found)
            text += one + "\n";
        return text;
    }
    static double worth(const Value& role, const Ref<List>& things, const Ref<List>& pieces)
    {
        double worth = role["gold"].number();
        for (const Value& thing : things->items)
            worth += thing["num"].number() * (thing["itemId"] == "meat" ? 10 : 300);
        for (const Value& piece : pieces->items)
            worth += piece["equipId"] == "axe" ? 80 : 50;
        return worth;
    }

    FarServer server{ device };
    std::string answer;
    std::vector<std::string> twice;
    Ref<VMServer> store = make<VMServer>([this](const Text& text) { answer = text.string(); });
    Ref<GetRoleInfo> stored = GetRoleInfo::getInstance();
    Ref<RoleInfo> role = RoleInfo::getInstance();
    bool isBad = true;
    int won = 0;
};

} // namespace

TEST_F(Agreement, OutlastsLostRequestsAndLostAnswers)
{
    for (int deeds = 0; deeds < 1000; ++deeds) {
        act();
        device.step(Random::below(12));
        for (const std::string& late : std::exchange(twice, {}))
            HttpConnect::getClient()->receString(late);
    }
    isBad = false;
    device.step(100 * 30);
    const Ref<Map> kept = stored->getRoleInfo();
    EXPECT_EQ(all(role->getObject(), role->item(), role->equip()), all(kept, stored->getProp(), stored->getEquip()));
    EXPECT_EQ(worth(kept, stored->getProp(), stored->getEquip()), 5000 + won);
    EXPECT_GT(stored->getEquip()->length() + stored->getProp()->length(), 0);
}
