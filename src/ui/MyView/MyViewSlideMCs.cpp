#include "ui/MyView/MyViewSlideMCs.h"

#include "assets/MySourceManager.h"
#include "shell/Tool_Function.h"
#include "shell/Tool_ObjUtils.h"
#include "shell/warn.h"

REFLECT(MyViewSlideMCs, Object, getSlide, addSlideMc, renewSlideMc, getOneClass_ByName, getSlideOne_ByNameFromSwf,
    getDefaultOne, DicMc, Dic_Meta);

static constexpr std::string_view prefix = "slide_";
static constexpr const char* second = "_间隔";

void MyViewSlideMCs::construct(const Ref<Container>& view)
{
    Tool_Function::onTouchable(view);
    const std::vector<Ref<DisplayObject>> children = view->children();
    for (const Ref<DisplayObject>& child : children)
        if (auto* container = dynamic_cast<Container*>(child.get()); container && child->name.startsWith(prefix))
            addList(container);
}

void MyViewSlideMCs::destroyF()
{
    destroy(DicMc);
    DicMc = dictionary(); // Screens may still ask.
    Dic_Meta = dictionary(); // The layouts in it are the library's.
    m_templates = dictionary();
    retire();
}

void MyViewSlideMCs::addList(const Ref<Container>& child)
{
    const auto spriteNamed
        = [&](const char* name) { return Ref(dynamic_cast<SwfSprite*>(child->getChildByName(name).get())); };
    const Ref<DisplayObject> window = child->getChildByName("_layer");
    const Ref<SwfSprite> one = spriteNamed("one"), next = spriteNamed("one2");
    if (!window)
        return warn({ "解析MyViewSlideMCs错误，没有_layer" });
    if (!one)
        return;
    const Text name = child->name.substring(static_cast<int>(prefix.size()));
    const auto* sprite = dynamic_cast<const SwfSprite*>(child.get());
    const Value settings = sprite ? metaDataOf(sprite->spriteData) : nullptr;
    bool isAcross = settings.isAbsent() ? window->width() > window->height() : settings["方向"] == "x";

    const Ref<Map> layout = record();
    for (const auto& [key, value] :
        { std::pair<const char*, Value>("w", settings["w"]), { "h", settings["h"] }, { "mid", settings["mid"] },
            { "每排数量", settings["每排数量"] ? settings["每排数量"] : settings["每列数量"] },
            { "one大小", settings["one大小"] } })
        if (value)
            layout->set(key, value);
    layout->set("startX", one->x() - window->x());
    layout->set("startY", one->y() - window->y());
    m_templates->set(name, one->classLink);
    if (next) {
        measure(layout, isAcross, *one, *next, *window);
        if (layout->get("间隔排列"))
            m_templates->set(name + second, next->classLink);
        next->removeFromParent(true);
    }
    one->removeFromParent(true);

    const Ref<Sprite> content = make<Sprite>();
    content->x(window->x());
    content->y(window->y());
    child->addChild(content);
    window->removeFromParent();
    const Text end = settings["边界"] ? settings["边界"].text() : "mid";
    const Ref<MySlideMC> list
        = make<MySlideMC>(content, isAcross, !isAcross, Rectangle{ 0, 0, window->width(), window->height() }, end);
    if (auto* bar = dynamic_cast<Container*>(child->getChildByName("_滑动条").get()))
        list->setValue("滑动条", make<MyScoll>(bar));
    if (settings["透明区域"])
        list->setValue("透明图", window);
    else
        window->dispose();
    list->visible(false);
    DicMc->set(name, list);
    Dic_Meta->set(name, layout);
}

// What a second row tells about the places of all others.
void MyViewSlideMCs::measure(const Ref<Map>& layout, bool& isAcross, const DisplayObject& one,
    const DisplayObject& next, const DisplayObject& window)
{
    const auto whole = [](double number) { return static_cast<int>(number); };
    const bool isBeside = whole(one.x()) != whole(next.x()), isBelow = whole(one.y()) != whole(next.y());
    if (isBeside && isBelow) {
        layout->set("间隔排列", true);
        isAcross ? layout->set("h", next.y() - one.y()) : layout->set("w", next.x() - one.x());
        return;
    }
    isAcross = isBelow;
    const int width = whole(one.width()), height = whole(one.height());
    const double pitch = isAcross ? next.y() - one.y() : next.x() - one.x();
    const int size = isAcross ? height : width, room = whole(isAcross ? window.height() : window.width());
    layout->set("w", isAcross ? pitch - height + width : pitch); // The gap is the same both ways.
    layout->set("h", isAcross ? pitch : pitch - width + height);
    if (const int count = pitch > 0 ? whole((room + pitch - size) / pitch) : 0; count >= 2 && !layout->get("每排数量"))
        layout->set("每排数量", count);
}

Ref<MySlideMC> MyViewSlideMCs::getSlide(const Text& name) const { return DicMc->get(name).as<MySlideMC>(); }

void MyViewSlideMCs::addSlideMc(const Text& name, const Value& rowsAndCallback)
{
    const Ref<MySlideMC> list = getSlide(name);
    if (!list)
        return;
    list->visible(true);
    list->w0 = list->h0 = 0;
    if (const Ref<List> rows = rowsAndCallback[0].as<List>())
        list->setButtons(place(list, Dic_Meta->get(name), rows), rowsAndCallback[1], rows);
    else
        warn({ "MyViewSlideMCs：add按钮集：参数格式错误，应该为[Arr_One,fun]" });
    list->checkMINXY();
    list->toStart();
}

void MyViewSlideMCs::renewSlideMc(const Text& name, const Value& rowsAndCallback)
{
    const Ref<MySlideMC> list = getSlide(name);
    if (!list)
        return;
    const Point place{ list->Layer->x(), list->Layer->y() };
    addSlideMc(name, rowsAndCallback);
    list->setValue("改变x", place.x);
    list->setValue("改变y", place.y);
}

// Puts the rows on the layer and tells what takes their touches.
Ref<List> MyViewSlideMCs::place(const Ref<MySlideMC>& list, const Value& layout, const Ref<List>& rows) const
{
    const auto displayed
        = [](const Value& row) { return Ref(dynamic_cast<DisplayObject*>(Tool_Function::compiled(row).object())); };
    const auto first = std::ranges::find_if(rows->items, [](const Value& row) { return !row.isAbsent(); });
    const Ref<DisplayObject> pattern = first == rows->items.end() ? nullptr : displayed(*first);
    const auto pitchOf = [&](const char* key, double (DisplayObject::*size)() const) {
        if (layout[key])
            return layout[key].number();
        if (!pattern)
            return -1.0;
        const double whole = std::trunc((pattern.get()->*size)());
        return std::trunc(whole + (layout["mid"] ? layout["mid"].number() : whole / 10));
    };
    const Point pitch{ pitchOf("w", &DisplayObject::width), pitchOf("h", &DisplayObject::height) };
    const Point start{ layout["startX"].number(), layout["startY"].number() };
    const int inLine = std::max(layout["每排数量"] ? layout["每排数量"].integer() : 1, 1);
    const bool isStaggered = static_cast<bool>(layout["间隔排列"]);
    const Value area = layout["one大小"];

    const Ref<List> buttons = area.as<List>() ? ::list() : rows;
    int placed = 0;
    for (const Value row : *rows) {
        const Ref<DisplayObject> object = displayed(row);
        if (object) {
            int line = placed / inLine, inside = placed % inLine;
            if (isStaggered) {
                line = placed;
                inside = placed % 2;
            }
            ++placed;
            list->Layer->addChild(object);
            object->x(start.x + (list->canX ? line : inside) * pitch.x);
            object->y(start.y + (list->canX ? inside : line) * pitch.y);
        }
        if (buttons == rows)
            continue;
        Value button;
        if (object) {
            const Ref<BTN_Virtual> place = make<BTN_Virtual>(BTN_Virtual::Square,
                ::list({ area[0].number() + object->x(), area[1].number() + object->x(), area[2].number() + object->y(),
                    area[3].number() + object->y() }));
            place->tar = object;
            button = place;
        }
        buttons->add(button);
    }
    list->w0 = static_cast<int>(pitch.x);
    list->h0 = static_cast<int>(pitch.y);
    return buttons;
}

Text MyViewSlideMCs::getOneClass_ByName(const Text& name, int count) const
{
    const Value other = m_templates->get(name + second);
    return (count > 0 && count % 2 == 1 && !other.isAbsent() ? other : m_templates->get(name)).text();
}

Ref<SwfSprite> MyViewSlideMCs::getSlideOne_ByNameFromSwf(const Text& library, const Text& name) const
{
    const Text symbol = getOneClass_ByName(name);
    return symbol ? MySourceManager::getInstance()->getSprFromSwf(library, symbol) : nullptr;
}

Ref<MySlideMC_defaultOne> MyViewSlideMCs::getDefaultOne(const Text& library, const Text& name) const
{
    const Ref<MySlideMC_defaultOne> row = make<MySlideMC_defaultOne>();
    row->initF(getSlideOne_ByNameFromSwf(library, name));
    return row;
}
