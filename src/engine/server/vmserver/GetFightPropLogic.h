// Draws what the monsters of a fight drop. A table of drops is a list of { pid, num, snum, rnum }: `pid` is what this
// row gives, if it gives anything, `num` how many, `snum` its weight. The first `rnum` says how many rows each monster
// draws.

#pragma once

#include "engine/server/vmserver/RequestHandler.h"

class GetFightPropLogic final : public Handler<GetFightPropLogic, Object> {
public:
    // `run` is { propArr: [{ arr: names of tables, mo: who drops }], cs }. Each `mo`, which stands for `num` monsters,
    // gets `propObj`: by table, for each monster the list of drawn rows, or null. Without `completion`, `cs` is
    // answered.
    void parse(const Value& run, const Function& completion = nullptr);
};

template <>
Class& classOf<GetFightPropLogic>();
