// Stars for heroes, from the light that others leave behind.

#include "object/class.h"
#include "object/serial.h"
#include "server/command.h"
#include "server/data.h"
#include "server/deeds.h"
#include "server/goods.h"
#include "server/roles.h"
#include "server/traits.h"

#include <algorithm>

namespace {

const Command star(116, "升星", [](Request& request) {
    Player& player = request.player();
    const Value role = Roles::find(player, request["佣兵id"]), rules = Data::table("SData_RolePiece");
    const int stars = role["星级"].integer();
    if (stars >= Data::table("SData_Other")["佣兵最高星级"].number())
        throw Refusal("该佣兵已达到最高星级！");
    const int pieces = rules["所需碎片"][role["品质"]][stars]["碎片数量"].integer();
    Goods::use(player, rules["碎片baseid"].integer(), pieces);
    Goods::pay(player, "金币", rules["碎片金币消耗比"].number() * pieces);

    const Value raised = deepCopy(role);
    raised.set("星级", stars + 1);
    Roles::refresh(*raised.as<Map>());
    Roles::change(player, role, { { "星级", stars + 1 }, { "属性", raised["属性"] } });

    Deeds::tell(player, "升星");

    // Two habits to choose from. The offer lasts until one is taken, or the next star.
    const int level = std::min(stars, 3);
    const Value first = Traits::draw(role, request.random(), "正面", level);
    Value second = first;
    for (int tries = 0; tries < 50 && second == first; ++tries)
        second = Traits::draw(role, request.random(), "正面", level);
    const Ref<List> offer = list({ first, second });
    player.notes->set("特质选择", record({ { "佣兵", role["id"] }, { "特质", offer } }));
    request.reply->set("获得特质", offer);
});

const Command keepTrait(116, "特质", [](Request& request) {
    Player& player = request.player();
    const Value role = Roles::find(player, request["佣兵id"]), offer = player.notes->get("特质选择");
    if (offer["佣兵"] != role["id"] || offer["特质"].to<Ref<List>>()->indexOf(request["特质id"]) < 0)
        throw Refusal("不能选择这个特质！");
    player.notes->remove("特质选择");
    if (request["保留"] == true)
        Traits::add(player, role, request["特质id"]);
});

const Command dismantle(116, "分解", [](Request& request) {
    Player& player = request.player();
    const Value worth = Data::rules("shops")["训练营"]["分解魔晶"];
    double pieces = 0;
    const Ref<List> wanted = request.list("佣兵id");
    if (wanted->length() == 0)
        throw Refusal("请选择佣兵！");
    for (const Value& id : *wanted) {
        const Value role = Roles::find(player, id);
        if (role["主角"] == 1)
            throw Refusal("主角无法被分解");
        pieces += worth[role["品质"]].number() * role["星级"].number();
    }
    Goods::give(player,
        record({ { "类型", "道具" }, { "baseid", Data::table("SData_RolePiece")["碎片baseid"] }, { "数量", pieces } }));
    for (const Value& id : *wanted)
        Roles::dismiss(player, Roles::find(player, id), request.now());
    request.reply->set("获得碎片", pieces);
});

} // namespace
