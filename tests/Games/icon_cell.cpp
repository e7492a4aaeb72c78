/*
 * Checks what a cell draws for a thing: frame, picture, level and amount, in the order in which
 * they cover each other. Each case builds a cell, compares its children as one text, then empties
 * the cell and compares again. The spaces in the texts matter, since an empty number still leaves
 * its own.
 */
#include "Games/Models/GameObjectModel.h"
#include "Games/things.h"

namespace {

// The symbols in a cell from below, and its numbers.
std::string drawn(const Ref<IconModel>& cell)
{
    std::string all;
    for (const Ref<DisplayObject>& child : cell->sprBack->children()) {
        if (!child->visible() || child->name == "_icon")
            continue;
        // Numbers have NowStr and give their digits; other children give the name of their symbol.
        const Value text = Value(child)["NowStr"];
        all += (text.isAbsent() ? child->classLink.string() : text.text().string()) + " ";
    }
    return all;
}

} // namespace

TEST_F(Things, LieInTheirCellsWithFramesAndNumbers)
{
    struct Case {
        const char* info;
        bool isGoods;
        bool showsNumbers;
        const char* drawn;
    };
    // The level comes before the amount. A weapon shows 12 and an empty amount, gold an empty
    // level and 500. An amount of 0 is left empty, and 经验 has no picture.
    const Case cases[] = {
        { R"({"类型":"武器","内容":{"id":1,"baseid":1,"品质":3,"等级":12}})", false, true,
            "img_品级框3 img_武器_剑1 img_装备等级框_3 12  " },
        { R"({"类型":"武器","内容":{"id":1,"baseid":1,"品质":3,"等级":12}})", false, false,
            "img_品级框3 img_武器_剑1 img_装备等级框_3   " },
        { R"({"类型":"金币","数量":500})", true, true, "img_cell spr_Icon金币  500 " },
        { R"({"类型":"金币","数量":0})", true, true, "img_cell spr_Icon金币   " },
        { R"({"类型":"金币","数量":500})", true, false, "img_cell spr_Icon金币   " },
        { R"({"类型":"经验","数量":5})", true, true, "img_cell  5 " },
    };
    for (const Case& one : cases) {
        const Ref<Object> object
            = one.isGoods ? Ref<Object>(make<GameObjectModel>(parseJson(one.info))) : thing(one.info);
        const Ref<IconModel> cell = make<IconModel>(object, nullptr, nullptr, one.showsNumbers, one.showsNumbers);
        EXPECT_EQ(drawn(cell), one.drawn) << one.info;
        // The cell must be usable again, so the plain frame returns and both numbers are empty.
        cell->initF(nullptr);
        EXPECT_EQ(drawn(cell), "img_cell   ") << "nothing stays of " << one.info;
        cell->destroyF();
    }
}
