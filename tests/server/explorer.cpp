/*
 * Plays a mission from its entrance to the return to town, one action a turn. The loop in passes()
 * fights a waiting fight, then answers an open window, lets the device run while the screen is
 * busy, uses what is near, and otherwise walks on. Event handlers tell it of fights and of the
 * return by setting m_fight and m_isBack. Then goals() names the squares that matter, ways()
 * searches the shortest paths to them, and walkOn() ranks these and taps. What was visited is kept
 * in m_seen, m_used and m_travels, emptied for each mission; the caller's Result adds up.
 */
#include "server/explorer.h"

#include "Games/Fights/Actions/Fight_Action_SkillDefault.h"
#include "Games/Fights/Fight_Result.h"
#include "Games/Fights/fight_choice.h"
#include "Games/Fights/fight_words.h"
#include "Games/Fuben/Map/MAP_CompOne.h"
#include "Games/Fuben/Map/map_data.h"
#include "Games/Fuben/Windows/Fuben_PortalView.h"
#include "Games/Fuben/Windows/Fuben_StatueWindow.h"
#include "Games/Fuben/Windows/Fuben_UI_SelectGift.h"
#include "Games/Fuben/Windows/Funben_JieSuan.h"
#include "Games/Fuben/dungeon_run.h"
#include "Games/Fuben/exploration.h"
#include "Games/Models/AssistanceModel.h"
#include "Games/Models/ItemModel.h"
#include "Games/Models/records.h"
#include "Games/Shops/ViewClass_FubenShop.h"
#include "server/data.h"

#include <cmath>
#include <cstring>
#include <queue>

namespace {

// Heals when somebody is hurt, else strikes as hard as the rage allows.
class GoodSense final : public FightStage {
public:
    explicit GoodSense(bool isAwake) : m_isAwake(isAwake) { }

private:
    // Rates each usable skill on each group of slots it may strike and keeps the highest worth. If
    // nothing is above 0, as with a heal when nobody is below half his life, the skip stays.
    void choose(Fight_Role& hero) override
    {
        Value best = fight_choice::skip();
        double most = 0;
        for (const Made<Fight_Action_SkillDefault>& skill : hero.skills) {
            if (!skill.call<&Fight_Action_SkillDefault::canUse>())
                continue;
            const Fight_Action_SkillDefault& row = *compiled(skill);
            const Ref<List> areas = skill.call<&Fight_Action_SkillDefault::getCanAtkArea>();
            for (const Value& slots : std::vector(areas->items)) {
                const Ref<List> targets = list();
                double need = 0;
                for (const auto& [index, slot] : entriesOf(slots))
                    if (const Ref<Fight_Role> one = hero.fight->getRoleByPostion(slot.integer(), row.targetSide());
                        one && !one->isDead) {
                        targets->add(one);
                        const double life = one->value(attr::hp), full = one->value(attr::hpMax);
                        // A wounded enemy draws the blow: at full life he adds 0.2, at half 0.7,
                        // near death almost 1.2. For a heal, one below half his life adds 5 and
                        // others nothing.
                        need += row.isAttack() ? 1.2 - life / full : life < full / 2 ? 5 : 0;
                    }
                const int blows = row.isAttack() && row.Arr_AtkFrame ? row.Arr_AtkFrame->length() : 1;
                // Two enemies at full and at half life give a need of 0.9, so AtkP 100 with 3
                // blows is worth 270; a pureHP of 80 for one badly hurt hero is worth 400 and
                // wins. When not awake, each choice is worth 1, and the first with a living target
                // stays.
                const double worth = !m_isAwake ? 1 : (row.isAttack() ? row.AtkP * blows : row.pureHP) * need;
                // The check for no targets also guards at(0) below. Equal worth doesn't replace
                // the earlier choice.
                if (targets->length() == 0 || worth <= most)
                    continue;
                most = worth;
                best = fight_choice::useSkill(skill, targets, targets->at(0).as<Fight_Role>()->Position);
            }
        }
        // Takes a copy of best, since the call may run after this function has returned.
        hero.fight->later(0, [best] { fight_choice::send(best); });
    }

    const bool m_isAwake;
};

} // namespace

Explorer::Explorer(const char* start) : Dungeon(start), Asking(device)
{
    const Ref<MyEventManager> hub = MainManager::getInstence()->MEM; // Screens would only take time.
    for (const char* screen : { "Fight_进入", "大厅_进入" })
        hub->removeListenF(screen);
    // Only keeps the news; the loop in passes() fights the fight, not the event's handler.
    hub->addListenF("Fight_进入", [this](const Value& info) { m_fight = info; });
    hub->addListenF("大厅_进入", [this] { m_isBack = true; });
}

Explorer::~Explorer()
{
    if (ViewClass_Fuben::instance)
        screen().destroyF();
}

Player& Explorer::account() { return *server.accounts.find(LSOManager::get("账号密码")["账号"].toText().string()); }

void Explorer::gather()
{
    m_party.clear();
    // Seats for which no hero is found, as with the -1 of an empty one, are left out.
    for (const auto& [seat, sitting] : entriesOf(player->Dic_Formation[1]))
        if (const Ref<RoleModel> hero = player->getRoleModelByNetID(sitting["佣兵"].integer()))
            m_party.emplace_back(seat.integer(), hero);
}

bool Explorer::passes(const std::string& mission, Result& result)
{
    while (player->体力 < 10) { // An hour's sleep
        device.turnClock(3600000);
        device.step(31);
    }
    m_result = &result;
    m_isBack = false;
    m_seen.clear();
    m_used.clear();
    m_travels.clear();
    const int id = std::stoi(mission);
    // The count of passes tells a win from a defeat after the return: only a rise, say from 2 to
    // 3, is a win.
    const int before = account()["副本"][id]["通关"].integer();
    gather();
    enter(id);
    const double begun = device.now();
    int walks = 0;
    while (!m_isBack) {
        // HasFailure() also stops the loop after walkOn() has found no way, and after earlier
        // failures of the same test.
        if (walks > 600 || device.now() - begun > 300000 || HasFailure()) {
            ADD_FAILURE() << "he gets no further in " << mission << ", on "
                          << (ViewClass_Fuben::instance ? place() : "the way") << ", " << said() << "\n"
                          << log.substr(log.size() - std::min<std::size_t>(log.size(), 1500));
            return false;
        }
        log.clear();
        // A window whose button isn't there yet gives false, and the turn goes on to the later
        // checks. ++walks is never 0 here, so walkOn() follows whenever nothing near was used.
        if (!m_fight.isUndefined())
            fight();
        else if (answersWhatIsOpen())
            continue;
        else if (!ViewClass_Fuben::instance || !screen().UI || !screen().isFree() || !stands())
            device.step();
        else if (!usesWhatIsNear() && ++walks)
            walkOn();
    }
    result.explored += Exploration::degree(DungeonRun::record(id));
    const bool hasPassed = account()["副本"][id]["通关"].integer() > before;
    result.won += hasPassed;
    if (hasPassed)
        ask<CMD126>(R"({"关卡id":)" + mission + "}");
    return hasPassed;
}

// Gives true when it pressed something, so that passes() begins a new turn and looks again at what
// is open.
bool Explorer::answersWhatIsOpen()
{
    const auto press = [this](const char* button) {
        play(std::string("tap ") + button);
        device.step(2);
        return true;
    };
    if (AlertWindow::Instance) {
        answer(true);
        return true;
    }
    if (topmost<Funben_JieSuan>())
        return findNode("btn_离开") ? press("btn_离开") : false;
    if (topmost<Fuben_UI_SelectGift>())
        return findNode("btn_exit") ? press("btn_exit") : false;
    if (topmost<Fuben_PortalView>())
        return findNode("btn_exit") ? press("btn_exit") : false;
    if (topmost<ViewClass_FubenShop>()) {
        // Nothing is bought before the button is there, so that buying and leaving happen in the
        // same turn and the purchases aren't repeated.
        if (!findNode("btn_exit"))
            return false;
        buy();
        return press("btn_exit");
    }
    if (auto* statue = topmost<Fuben_StatueWindow>()) {
        // Without a nowBuff it presses mc1; a later turn that finds one confirms it.
        const char* button = statue->nowBuff.isAbsent() ? "mc1" : "btn_确认";
        return !statue->busy() && findNode(button) && press(button);
    }
    return false;
}

bool Explorer::usesWhatIsNear()
{
    party().speed = party().sizeMap; // The walk only looks faster.
    if (const Ref<List> hidden = party().Arr_canUnlockItem; hidden && hidden->length() > 0) {
        screen().onWantUnlockF();
        return true;
    }
    if (!party().Arr_canControllItem)
        return false;
    for (const Value& thing : party().Arr_canControllItem->items) {
        const Square square{ thing["row"].integer(), thing["col"].integer() };
        // The square is marked before the tap, so a thing that stays within reach is not tapped
        // again and again.
        if (!m_used.insert(square).second)
            continue;
        m_result->traps += MapData::hasComponent(ViewClass_Fuben::mapData, square, "Map_ItemComp_trap");
        screen().onTap(square);
        device.step(2);
        return true;
    }
    return false;
}

// What brings him to a square.
std::map<Square, Explorer::Goal> Explorer::goals() const
{
    // A square has one goal. Doors, portals, unfinished traps, rooms and statues claim their own
    // square; the squares around a box or dealer take a goal only if they have none yet; monsters
    // come last and overwrite what is there.
    std::map<Square, Goal> goals;
    const Value& map = ViewClass_Fuben::mapData;
    for (const auto& [key, thing] : entriesOf(map["组件"])) {
        const Square square = Square::parse(key.text()).value();
        // "Map_ItemComp_trap" becomes "trap". A name shorter than the prefix would make substr
        // throw.
        const std::string kind = thing["Name"].text().string().substr(std::strlen("Map_ItemComp_"));
        const bool isNew = !m_seen.contains(square);
        if (kind == "Door")
            goals[square] = { Aim::Exit };
        else if (kind == "portal")
            goals[square] = { Aim::Portal };
        else if (kind == "trap" && !thing["flag"].text().contains("完毕"))
            goals[square] = { Aim::Nothing };
        else if (isNew && (kind == "Room" || kind == "statue"))
            goals[square] = { Aim::Thing };
        else if (isNew && (kind == "box" || kind == "dealer"))
            for (const Square& step : neighbours)
                goals.try_emplace(square + step, Goal{ Aim::Thing });
    }
    for (const auto& [key, event] : entriesOf(map["事件"]))
        if (event["事件"].text().contains("Enemy") && event["flag"].isAbsent())
            for (const Square& step : neighbours)
                goals[Square::parse(key.text()).value() + step] = { Aim::Monster, event["EID"].integer() };
    return goals;
}

std::vector<Explorer::Way> Explorer::ways() const
{
    // A breadth-first search over the squares marked 1, so the first path to a square is a
    // shortest one. The map from tells where each square was reached from and also marks it as
    // visited; the start points to itself, which ends the walk back.
    const std::map<Square, Goal> goals = this->goals();
    const Square start{ screen().RoleMain->row, screen().RoleMain->col };
    std::map<Square, Square> from{ { start, start } };
    std::queue<Square> left;
    left.push(start);
    std::vector<Way> ways;
    while (!left.empty()) {
        const Square here = left.front();
        left.pop();
        // The start is no goal even if he stands on one. So each way has at least two squares, and
        // walkOn() may read way[1].
        if (const auto goal = goals.find(here); goal != goals.end() && here != start) {
            Way way{ goal->second, { here } };
            for (Square square = here; from[square] != square; square = from[square])
                way.squares.push_back(from[square]);
            std::ranges::reverse(way.squares);
            // A trap is neither offered nor crossed, as the search doesn't go on from it.
            if (way.goal.aim != Aim::Nothing)
                ways.push_back(way);
            if (way.goal.aim != Aim::Thing) // Nobody goes on behind these.
                continue;
        }
        for (const Square& step : { Square{ 1, 0 }, { 0, 1 }, { -1, 0 }, { 0, -1 } }) {
            const Square next = here + step;
            if (screen().Arr_canmove->at(next.row)[next.column] == 1 && from.try_emplace(next, here).second)
                left.push(next);
        }
    }
    return ways;
}

void Explorer::walkOn()
{
    const std::vector<Way> all = ways();
    // The smallest tuple wins: first the aim, then fewer travels, the weaker monster and the
    // shorter way. A portal used once ranks as (Exit, 1) behind a door's (Exit, 0), so he takes it
    // again only when no door can be reached, and the least used one first.
    const auto rank = [&](const Way& way) {
        const auto known = m_travels.find(way.squares.back());
        const int travels = known == m_travels.end() ? 0 : known->second;
        // An explorer who has been everywhere leaves.
        return std::tuple(travels > 0 ? Aim::Exit : way.goal.aim, travels, way.goal.strength, way.squares.size());
    };
    const auto best = std::ranges::min_element(all, std::less(), rank);
    if (best == all.end()) {
        ADD_FAILURE() << "no way leads on from " << place();
        return;
    }
    const std::vector<Square>& way = best->squares;
    const auto isStraight
        = [&](std::size_t index) { return way[index].row == way[0].row || way[index].column == way[0].column; };
    // The way (2,2), (2,3), (2,4), (3,4) gives a tap on (2,4), since (3,4) shares neither row nor
    // column with the start. He goes at most 4 squares at once, and the next walk searches anew.
    std::size_t last = 1; // The last square that lies straight ahead and in sight.
    while (last + 1 < way.size() && last < 4 && isStraight(last + 1))
        ++last;
    if (last + 1 == way.size()) {
        if (best->goal.aim == Aim::Thing) {
            m_seen.insert(way[last]);
            // When he stops beside a box, this marks the box's own square, too, and goals() no
            // longer names it.
            for (const Square& step : neighbours)
                m_seen.insert(way[last] + step);
        }
        if (best->goal.aim == Aim::Portal)
            ++m_travels[way[last]];
    }
    m_result->steps += static_cast<int>(last);
    screen().onTap(way[last]);
    device.step();
}

// What a travelling merchant gives for less than the shops in town.
void Explorer::buy()
{
    // The gold is read anew for each offer, so a purchase lowers the limit for the next. With 1000
    // gold an offer must cost less than 200.
    for (const auto& [id, offer] : entriesOf(ViewClass_Fuben::infoShop))
        if (offer["货币"] == "金币" && offer["单价"].number() < player->金币 / 5.0)
            ask<CMD106>(R"({"操作":"购买商品","数量":1,"id":)" + id.toText().string() + "}");
}

// The fight runs without pictures, and so at once.
void Explorer::fight()
{
    // Empties m_fight, or passes() would begin the same fight again in the next turn.
    const Ref<Fight> fight = make<Fight>(std::exchange(m_fight, Value()));
    GoodSense goodSense(isAwake);
    fight->start(goodSense);
    fight->run(200);
    // The share is that of the whole party: 500, 1000 and 0 left of 1000 each add 0.5. Who has no
    // role in the fight counts as 0, and max() keeps a life below 0 from lowering the sum.
    double life = 0, full = 0;
    for (const auto& [seat, hero] : m_party) {
        const Ref<Fight_Role> one = fight->getRole(hero->NetID);
        life += one ? std::max(0, one->value(attr::hp)) : 0;
        full += hero->getMaxHP();
        m_result->falls += one && one->isDead;
    }
    m_result->life += life / full;
    m_result->rounds += fight->rounds;
    ++m_result->fights;
    const Ref<Fight_Result> result = make<Fight_Result>(fight, Function([] {}));
    device.step(3);
    result->leadBack();
    // Read before the fight is destroyed, as eating comes after that.
    const bool isWin = fight->isWin;
    result->destroyF();
    fight->destroyF();
    if (isWin && isAwake)
        eat();
}

// Meals go on until everybody has two thirds of his life.
void Explorer::eat()
{
    const auto price = [](int item) { return 2 * Data::table("SData_Misc")[item]["售价"].number(); };
    for (const auto& [seat, hero] : m_party) {
        if (hero->getFightNowHP() <= 0) {
            // The bread is counted before and after, so the price covers what the request really
            // took.
            const int bread = player->getItemNumByBaseID(1);
            ask<CMD106>(R"({"操作":"复活佣兵","佣兵id":)" + std::to_string(hero->NetID) + "}");
            m_result->food += price(1) * (bread - player->getItemNumByBaseID(1));
        }
        for (const int food : { 401, 2, 101, 1, 102, 103 }) { // Bread wakes the fallen.
            // Worked out anew for each food. With 1000 of 8000 life 4280 are missing; a food of
            // 600 needs 8 meals, but if the bag has 5, these are eaten and the next food has to
            // fill the remaining 1280.
            const double missing = hero->getMaxHP() * 0.66 - hero->getFightNowHP();
            const Ref<ItemModel> item = player->getItemByBaseID(food);
            // Who is still at 0 after the request to revive him gets no food.
            if (missing <= 0 || hero->getFightNowHP() <= 0 || !item)
                continue;
            const double each = item->dicValues["hp"].number();
            const int meals = std::min(item->Num, static_cast<int>(std::ceil(missing / each)));
            ask<CMD122>(R"({"操作":"使用道具","mid":)" + std::to_string(item->NetID) + R"(,"rid":)"
                + std::to_string(hero->NetID) + R"(,"数量":)" + std::to_string(meals) + "}");
            m_result->food += price(food) * meals;
        }
    }
}
