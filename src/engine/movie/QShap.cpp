/*
 * Turns a recorded drawing into calls of the shape. drawCanvas() goes through the items in order
 * and hands each path to drawPath(), which reads its commands and their numbers side by side.
 */
#include "engine/movie/QShap.h"

REFLECT(QShap, Shape, img_depth, displayLibName, readonly(displaySrcLibName), setDisplayLinkName, drawCanvas, op);

static void drawPath(QShap& shape, const Value& path)
{
    const auto* commands = path["commands"].as<List>();
    const auto* data = path["data"].as<List>();
    if (!commands || !data)
        return;
    int next = 0;
    const auto take = [&] { return data->at(next++).number(); };
    for (const Value& command : commands->items) {
        const int code = command.integer();
        // Coordinates that a command takes from the data. An unknown code takes none and draws
        // nothing.
        const int count = code == 1 || code == 2 ? 2 : code == 3 ? 4 : code == 6 ? 6 : 0;
        // With four numbers and the commands 1, 3, 2 the move takes two, the curve is passed over
        // because it needs four, and the line takes the last two.
        if (next + count > data->length())
            continue; // A later one may need fewer numbers.
        double at[6];
        for (int index = 0; index < count; ++index)
            at[index] = take();
        if (code == 1)
            shape.moveTo(at[0], at[1]);
        else if (code == 2)
            shape.lineTo(at[0], at[1]);
        else if (code == 3)
            shape.curveTo(at[0], at[1], at[2], at[3]);
        else if (code == 6)
            shape.cubicCurveTo(at[0], at[1], at[2], at[3], at[4], at[5]);
    }
}

void QShap::drawCanvas(const Value& drawing)
{
    const auto* items = drawing.as<List>();
    if (!items)
        return;
    for (const Value& item : items->items)
        if (item == "ef")
            endFill();
        else if (!item["color"].isAbsent())
            beginFill(static_cast<unsigned>(item["color"].integer()) & 0xFFFFFF, item["alpha"].number());
        else if (!item["commands"].isAbsent())
            drawPath(*this, item);
}
