// Util's share of clips: made by name, drawn, and searched for.

#include "engine/assets/QAssetManager.h"
#include "engine/base/Util.h"
#include "engine/movie/QMovieClip.h"
#include "engine/movie/QMovieClipSkel.h"
#include "engine/movie/QShap.h"
#include "object/json.h"

Value Util::newMovieDisplay(const Value& libraryOrName, const Text& clip)
{
    const Value library = QAssetManager::libraryOf(libraryOrName);
    Text name = clip ? clip : Text("root");
    if (!library["mcObjs"][name].isAbsent())
        return make<QMovieClip>(library, name);
    const auto* skeletons = library["aliasObj"].as<Map>();
    if (skeletons && name == "root")
        name = skeletons->keyAt(0).text();
    return skeletons && skeletons->has(name) ? Value(make<QMovieClipSkel>(library, name)) : Value(nullptr);
}

Ref<QShap> Util::getDrawCanvas(const Value& drawing, const Ref<QShap>& shape)
{
    const Ref<QShap> drawn = shape ? shape : make<QShap>();
    drawn->drawCanvas(drawing);
    return drawn;
}

void Util::draw(const Value& drawing, const Ref<QShap>& surface)
{
    static const Value fill = record({ { "color", 0x0000FF }, { "alpha", 0.2 } });
    const Ref<List> outlines = list();
    if (const auto* items = drawing.as<List>())
        for (const Value& item : items->items)
            outlines->add(item["color"].isAbsent() ? item : fill);
    surface->clear();
    surface->lineStyle(1, 0x00FFFF);
    surface->drawCanvas(outlines);
}

// The last ones first, which lie on top.
template <class Action>
static Value inNested(const Container& container, const Action& action)
{
    const std::vector<Ref<DisplayObject>> all = container.children();
    for (auto child = all.rbegin(); child != all.rend(); ++child)
        if (const Ref<Container> nested = dynamic_cast<Container*>(child->get()))
            if (const Value found = action(nested); !found.isAbsent())
                return found;
    return nullptr;
}

Ref<DisplayObject> Util::findDisplayByName(const Ref<Container>& container, const Text& name)
{
    if (!container)
        return nullptr;
    if (const Ref<DisplayObject> child = container->getChildByName(name))
        return child;
    return inNested(*container, [&](const Ref<Container>& nested) {
        return Value(findDisplayByName(nested, name));
    }).as<DisplayObject>();
}

Value Util::getPointByName(const Ref<Container>& container, const Text& name)
{
    if (!container)
        return nullptr;
    if (const auto* clip = dynamic_cast<const QMovieClip*>(container.get()))
        if (const auto* frames = clip->mcObj["frameInfo"].as<Map>())
            for (const auto& [frame, info] : *frames) {
                if (info["position"].isText())
                    info.set("position", parseJson(info["position"].view()));
                if (const Value point = info["position"][name]; !point.isAbsent())
                    return record({ { "o", point }, { "dc", container } });
            }
    return inNested(*container, [&](const Ref<Container>& nested) { return getPointByName(nested, name); });
}

void Util::flushAreaMovieClip(const Ref<Container>& container, const Text& area)
{
    if (!container)
        return;
    inNested(*container, [&](const Ref<Container>& nested) {
        flushAreaMovieClip(nested, area);
        if (auto* clip = dynamic_cast<QMovieClip*>(nested.get()))
            clip->flushAreaMovieClip(area);
        return Value();
    });
}
