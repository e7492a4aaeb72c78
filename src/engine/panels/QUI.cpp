/*
 * Builds a panel from a library clip, cuts its picture into strips, reads its rules into entries,
 * and lays it out anew whenever a size is set. construct must run first: the size setters and the
 * matrix end in layOut, which measures against m_source and the places recorded in the entries. A
 * layout scales a panel that fills the screen, resizes the cut grid, stretches entries, anchors
 * them, and last moves the followers. New places come from the recorded ones and not from the last
 * layout, so repeated resizing does not drift.
 */
#include "engine/panels/QUI.h"
#include "engine/assets/QAssetManager.h"

#include "display/stage.h"
#include "display/tween.h"
#include "engine/movie/QImage.h"
#include "engine/panels/ResizeUISprite.h"
#include "object/numbers.h"
#include "object/stack.h"
#include "shell/Config.h"

#include <cmath>

REFLECT(QUI, QMovieClip, EVENT_RESIZE, readonly(contentW), readonly(contentH), getScreenW, getScreenH, initAction);

void QUI::construct(const Value& libraryOrName, const Text& name, bool isInSkeleton, const Value& libraryScale)
{
    const Value library = QAssetManager::libraryOf(libraryOrName);
    const Value screenWidth = library["mcObjs"][name]["screenW"];
    // A panel with a screen width gets null for the library scale, for layOut sets its scale from
    // the stage.
    QMovieClip::construct(
        library, name, 1, false, isInSkeleton, true, screenWidth.isNumber() ? Value(nullptr) : libraryScale);
    // Taken before the picture is cut and before any rule runs: ratios are measured against this
    // size.
    m_source = m_size = { contentW(), contentH() };
    cutPicture();
    readRules();
    if (!screenWidth.isNumber() || !Config::NowGpu)
        return;
    // Without a stage m_screen stays not a number, which is what isScreen() tests. The design size
    // is multiplied by the scale, so that it can be compared with the stage size, which is in the
    // parent's units.
    m_screen = { screenWidth.number() * scaleX(), mcObj["screenH"].number() * scaleY() };
    m_source = m_size = { Config::NowGpu->stage->stageWidth, Config::NowGpu->stage->stageHeight };
    layOut();
}

double QUI::width() const { return isScreen() || !mcObj["uiObj9"].isAbsent() ? m_size.x : contentW(); }
double QUI::height() const { return isScreen() || !mcObj["uiObj9"].isAbsent() ? m_size.y : contentH(); }

void QUI::width(double width)
{
    m_size.x = width;
    layOut();
}

void QUI::height(double height)
{
    m_size.y = height;
    layOut();
}

void QUI::transformationMatrix(const Matrix& matrix)
{
    x(matrix.tx);
    y(matrix.ty);
    // The matrix works on the built size, not the present one, so setting it twice gives the same
    // size: a scale of 2 on 100 by 50 asks for 200 by 100. Both setters run a layout.
    const Rectangle around = matrix * Rectangle{ 0, 0, m_source.x, m_source.y };
    width(around.width);
    height(around.height);
}

void QUI::initAction(int actionType, const Function& actionComplete)
{
    // Type 0 starts one content height above the resting place; with another type the slide starts
    // where the panel stands. Config::NowGpu must be set, for its clock drives the tween.
    if (actionType == 0)
        y(-contentH());
    const Ref<Tween> tween = make<Tween>(this, 0.5, "easeOut");
    tween->moveTo(0, 0);
    tween->onComplete = actionComplete;
    Config::NowGpu->clock->add(tween);
}

// The picture that is cut

static std::vector<double> cutsOf(const Value& cuts, double end)
{
    std::vector<double> places;
    if (const auto* all = cuts.as<List>())
        for (const Value& cut : all->items)
            places.push_back(cut.number());
    // The end goes behind the sorted cuts, so n cuts give n + 1 strips: cuts 40 and 10 in a width
    // of 60 give 10, 40, 60. Without a list there is one strip of the whole length.
    std::ranges::sort(places);
    places.push_back(end);
    return places;
}

void QUI::cutPicture()
{
    const Value cuts = mcObj["uiObj9"];
    const Ref<QImage> image = numChildren() > 0 ? dynamic_cast<QImage*>(getChildAt(0).get()) : nullptr;
    if (cuts.isAbsent() || !image || !image->texture())
        return;
    const Ref<Texture> texture = image->texture();
    const std::vector<double> columns = cutsOf(cuts["cutX"], texture->width());
    const std::vector<double> rows = cutsOf(cuts["cutY"], texture->height());
    double left = 0;
    for (const double right : columns) {
        std::vector<Ref<DisplayObject>>& column = m_pieces.emplace_back();
        double top = 0;
        for (const double bottom : rows) {
            const Ref<QImage> piece = make<QImage>(texture->part({ left, top, right - left, bottom - top }));
            piece->x(left);
            piece->y(top);
            addChild(piece);
            column.push_back(piece);
            top = bottom;
        }
        left = right;
    }
    giveAway(*image);
    image->removeFromParent(true);
    const std::size_t across = columns.size(), down = rows.size();
    // Only a middle strip between two ends can be resized. Pieces of other grids stay as they were
    // cut.
    m_grid = across == 3 && down == 3 ? Grid::Nine
        : across == 1 && down == 3    ? Grid::Vertical
        : across == 3 && down == 1    ? Grid::Horizontal
                                      : Grid::Fixed;
}

void QUI::resizeGrid()
{
    // The size is in the parent's units, while the pieces are placed inside the scaled panel.
    const double wide = m_size.x / scaleX(), high = m_size.y / scaleY();
    if (m_grid == Grid::Nine) {
        // Corners keep their size. With columns of 10, 30 and 20 and a width of 100, the right
        // column moves to 80 and the middle one becomes 80 - 10 = 70 wide.
        const double bottom = high - m_pieces[0][2]->height(), right = wide - m_pieces[2][0]->width();
        for (const auto& column : m_pieces) {
            column[1]->height(bottom - column[1]->y());
            column[2]->y(bottom);
        }
        for (int row = 0; row < 3; ++row) {
            m_pieces[1][row]->width(right - m_pieces[1][row]->x());
            m_pieces[2][row]->x(right);
        }
    } else if (m_grid == Grid::Vertical) {
        const Ref<DisplayObject> last = m_pieces[0][2];
        last->y(high - last->height());
        resizeMiddle(m_pieces[0][1], true, last->y() - m_pieces[0][1]->y());
    } else if (m_grid == Grid::Horizontal) {
        const Ref<DisplayObject> last = m_pieces[2][0];
        last->x(wide - last->width());
        resizeMiddle(m_pieces[1][0], false, last->x() - m_pieces[1][0]->x());
    }
}

void QUI::resizeMiddle(Ref<DisplayObject>& middle, bool isVertical, double size)
{
    // The wrapper is made at the first resize and put into m_pieces through the reference, so
    // later layouts find it and do not wrap again.
    if (!dynamic_cast<ResizeUISprite*>(middle.get()))
        middle = make<ResizeUISprite>(middle);
    // When the ends leave no room the middle is hidden and keeps its last size.
    middle->visible(size > 0);
    if (size > 0)
        isVertical ? middle->height(size) : middle->width(size);
}

// The rules

static bool isStretched(const Value& kind) { return kind.text().startsWith("stretch"); }

// Runs once, while the parts still lie as built, because addEntry records their places. Rules are
// kept by frame, and only those of the current frame are read.
void QUI::readRules()
{
    const auto* rules = mcObj["uiObj"][currFrame].as<Map>();
    const auto* areas = getCurrArea().as<List>();
    m_hasRules = rules || areas;
    if (rules)
        for (const auto& [key, rule] : *rules) {
            if (key == "uiType") {
                readFrame(rule);
                continue;
            }
            const Text name = key.toText();
            const double index = stringToNumber(name);
            // A key that reads as a number is a child's index, any other its name. Rules without
            // such a child are dropped.
            const Ref<DisplayObject> element = std::isnan(index) ? getChildByName(name)
                : index >= 0 && index < numChildren()            ? getChildAt(static_cast<int>(index))
                                                                 : nullptr;
            if (element)
                addEntry(element, rule);
        }
    for (int index = areas ? areas->length() : 0; index-- > 0;) {
        const Value area = areas->at(index);
        // An area that neither keeps to an edge nor stretches needs no entry.
        if (area["p"].isAbsent() && !isStretched(area["type"]) && !isStretched(area["uitype"]))
            continue;
        // All clips of the item share the record: what another panel made of it is undone.
        for (const auto& [own, source] : std::initializer_list<std::pair<const char*, const char*>>{
                 { "x", "srcX" }, { "y", "srcY" }, { "w", "srcW" }, { "h", "srcH" } }) {
            if (!area.has(source))
                area.set(source, area[own]);
            area.set(own, area[source]);
        }
        // Under these names a record can be read and written like a display object, so layout
        // treats both alike. The name lets followers find it.
        area.set("width", area["w"]);
        area.set("height", area["h"]);
        area.set("name", area["id"]);
        addEntry(area, area);
    }
}

void QUI::readFrame(const Value& rule)
{
    const auto child = [&](int index) { return getChildAt(index); };
    const int kind = rule["type"].integer();
    const bool isNine = kind == 9 || kind == 8;
    if (!isNine && kind != 3)
        return;
    m_frame = isNine ? Frame::Nine : Frame::Three;
    // The frame's children run down the columns: 0, 1 and 2 on the left, 3 at the top of the next.
    // The last one, 8, or 7 when there are only eight, gives the right side's width. A frame of
    // three has fixed ends in one direction only, chosen by pType.
    if (isNine || rule["pType"] == 2)
        m_fixed.x = child(0)->x() + child(0)->width() + child(isNine ? kind - 1 : 2)->width();
    if (isNine || rule["pType"] != 2)
        m_fixed.y = child(0)->y() + child(0)->height() + child(2)->height();
}

void QUI::addEntry(const Value& element, const Value& rule)
{
    // From here on only "type" is read, so "uitype" wins where both are given.
    if (!rule["uitype"].isAbsent())
        rule.set("type", rule["uitype"]);
    const Entry entry{ element, rule,
        { element["x"].number(), element["y"].number(), element["width"].number(), element["height"].number() } };
    // Followers stay out of m_entries: they are not scaled by the ratio, but take over the growth
    // and movement of their leader.
    if (const Text leader = rule["follow"].text())
        m_followers.emplace_back(leader, entry);
    else
        m_entries.push_back(entry);
}

// Layout

void QUI::layOut()
{
    Point leftover; // The room that the screen has beyond the design, in the layout's own units.
    bool isWider = false;
    if (isScreen()) {
        // The smaller ratio makes the whole design fit. A design of 1000 by 500 on a stage of 1500
        // by 600 gets the scale 1.2, and 1500 / 1.2 - 1000 = 250 units are left over in width. The
        // scale must be set before this division and before resizeGrid, which also divides by it.
        const double across = m_size.x / m_screen.x, down = m_size.y / m_screen.y;
        scale(std::min(across, down));
        isWider = across > down;
        if (isWider)
            leftover.x = m_size.x / scaleX() - mcObj["screenW"].number();
        else
            leftover.y = m_size.y / scaleY() - mcObj["screenH"].number();
    }
    resizeGrid();
    if (!m_hasRules)
        return;

    const Point source = isScreen() ? m_screen : m_source;
    // Only what can stretch is compared. With ends of 10 and 20, a frame built 100 wide and set to
    // 170 has the ratio 140 / 70 = 2: its middle grows from 70 to 140, and the sum is 170 again.
    // Without a frame m_fixed is zero.
    const Point ratio{ (m_size.x - m_fixed.x) / (source.x - m_fixed.x),
        (m_size.y - m_fixed.y) / (source.y - m_fixed.y) };
    for (Entry& entry : m_entries) // All entries are stretched first: others take their places from these.
        stretch(entry, ratio);
    Value firstBottom, firstRight;
    for (const Entry& entry : m_entries)
        if (m_frame == Frame::None)
            anchor(entry, ratio, leftover, !isScreen());
        else
            anchorInFrame(entry, firstBottom, firstRight);
    for (const Entry& entry : m_entries) {
        if (m_frame == Frame::None)
            updateFollowers(entry);
        // Records keep their size under two pairs of names, and both must agree after the layout.
        if (entry.element.as<Map>()) {
            entry.element.set("w", entry.element["width"]);
            entry.element.set("h", entry.element["height"]);
        }
    }
    dispatchEventWith(EVENT_RESIZE);
}

void QUI::stretch(Entry& entry, const Point& ratio)
{
    const Text kind = entry.rule["type"].text();
    const bool isHigher = kind == "stretchH" || kind == "stretchWH",
               isWider = kind == "stretchW" || kind == "stretchWH";
    if (isWider)
        entry.element.set("width", toInt32(entry.place.width * ratio.x));
    if (isHigher)
        entry.element.set("height", toInt32(entry.place.height * ratio.y));
    // The texture is cropped only in the stretched directions, two pixels in each.
    if (m_frame != Frame::None && (isWider || isHigher))
        crop(entry, isWider ? 2 : 0, isHigher ? 2 : 0);
}

// A stretched part of a frame goes without its last pixels, which would show as a seam.
void QUI::crop(Entry& entry, int columns, int rows)
{
    // The cut texture is made once and used again; if the image has been given another texture
    // since, the cut one is put back.
    const Ref<Image> image = entry.element.as<Image>();
    if (!image || !image->texture() || image->texture() == entry.cut)
        return;
    const Point size{ image->width(), image->height() };
    if (!entry.cut)
        entry.cut
            = image->texture()->part({ 0, 0, image->texture()->width() - columns, image->texture()->height() - rows });
    image->texture(entry.cut);
    // The size from before the change is set again, so the smaller texture fills the same room.
    image->width(size.x);
    image->height(size.y);
}

void QUI::anchorInFrame(const Entry& entry, Value& firstBottom, Value& firstRight)
{
    const Text edges = entry.rule["p"].text();
    const auto below = [&] { return getChildAt(1)->y() + getChildAt(1)->height(); };
    if (m_frame == Frame::Three) {
        // In a frame of three the last part goes right behind the stretched middle, child 1, so
        // stretching must be done by now.
        if (edges == "R")
            entry.element.set("x", getChildAt(1)->x() + getChildAt(1)->width());
        else if (edges == "B")
            entry.element.set("y", below());
        return;
    }
    if (edges.contains("B")) { // The others move as far as the first.
        // If child 1 now ends at 80 and the first such entry was built at 50, the shift is 30, and
        // one built at 55 goes to 85. That keeps their distances.
        if (firstBottom.isAbsent())
            firstBottom = below() - entry.place.y;
        entry.element.set("y", entry.place.y + firstBottom.number());
    }
    if (edges.contains("R")) {
        if (firstRight.isAbsent())
            firstRight = getChildAt(3)->x() + getChildAt(3)->width() - entry.place.x;
        entry.element.set("x", entry.place.x + firstRight.number());
    }
}

void QUI::anchor(const Entry& entry, const Point& ratio, const Point& leftover, bool isFree)
{
    const Text edges = entry.rule["p"].text();
    // A panel that fills the screen keeps an entry's distance from the edge by adding the leftover
    // room; a free one scales its place.
    if (edges.contains("R"))
        entry.element.set("x", isFree ? toInt32(entry.place.x * ratio.x) : entry.place.x + leftover.x);
    if (edges.contains("B"))
        entry.element.set("y", isFree ? toInt32(entry.place.y * ratio.y) : entry.place.y + leftover.y);
}

void QUI::updateFollowers(const Entry& leader)
{
    checkStack(); // Elements may follow each other in a ring.
    const Text name = leader.element["name"].text();
    const double wider = leader.element["width"].number() - leader.place.width;
    const double higher = leader.element["height"].number() - leader.place.height;
    // The leader's right edge moves by its shift and its growth together. From x 10 and width 100
    // to x 20 and width 130 it has grown by 30, and the edge has moved by 40; a follower at 115
    // with "R" goes to 155.
    const double right = leader.element["x"].number() - leader.place.x + wider;
    const double down = leader.element["y"].number() - leader.place.y + higher;
    for (auto follower = m_followers.rbegin(); follower != m_followers.rend(); ++follower) {
        if (follower->first != name)
            continue;
        const auto& [element, rule, place, cut] = follower->second;
        const Text edges = rule["p"].text(), kind = rule["type"].text();
        if (edges.contains("R"))
            element.set("x", place.x + right);
        if (edges.contains("B"))
            element.set("y", place.y + down);
        if (kind.contains("W"))
            element.set("width", place.width + wider);
        if (kind.contains("H"))
            element.set("height", place.height + higher);
        if (element.as<Map>()) {
            element.set("w", element["width"]);
            element.set("h", element["height"]);
        }
        // The follower now leads its own followers, which need its new place and size, so this
        // comes after they are set.
        updateFollowers(follower->second);
    }
}
