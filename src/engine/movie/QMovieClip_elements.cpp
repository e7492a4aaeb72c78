// What a frame shows: an element for each layer, which is reused for as long as the layer shows the same kind.

#include "display/filter.h"
#include "engine/assets/Util.h"
#include "engine/assets/clip_frames.h"
#include "engine/movie/ButtonLogic.h"
#include "engine/movie/ClipEffects.h"
#include "engine/movie/ExecQScript.h"
#include "engine/movie/LargeImage.h"
#include "engine/movie/QImage.h"
#include "engine/movie/QMovieClip.h"
#include "engine/movie/QPDParticleSystem.h"
#include "engine/movie/QQuadSection.h"
#include "engine/movie/QShap.h"
#include "engine/movie/QSprite3D.h"
#include "engine/world/QTextField.h"
#include "engine/world/QUI.h"
#include "shell/warn.h"

#include <numbers>

struct QMovieClip::Layer {
    Value entry; // Of the last pass. The same one again changes nothing.
    Value keyframe; // To which it belongs: only place and alpha change within it.
    Ref<DisplayObject> element; // What it shows, or null.
    Ref<DisplayObject> placed; // That, or what shows it in part and so has its place.
    bool isMasked = false;
    bool isAltered = false; // Its keyframe gave the element a look of its own.

    // One of each kind, kept for the next time.
    Ref<QImage> img;
    Ref<QPDParticleSystem> pdc;
    Ref<QMovieClip> mc;
    Ref<LargeImage> li;
    Ref<QShap> c;
    Ref<QTextField> tf;
    Ref<QSprite3D> sp3d;
};

struct QMovieClip::Item {
    int layer;
    Value entry;
    Value keyframe;
    Value library;
    bool isFromOverlay;

    Text name() const { return keyframe["mcName"].text(); }
    bool isNamed(std::string_view part) const { return name().contains(part); }
};

QMovieClip::QMovieClip() = default;
QMovieClip::~QMovieClip() = default;

void QMovieClip::forgetLayers()
{
    for (auto& [index, layer] : m_layers)
        layer.entry = layer.keyframe = {};
}

void QMovieClip::disposeLayerImg()
{
    for (auto& [index, layer] : m_layers) { // They stay, since one may just be shown.
        const Layer former = std::exchange(layer, {});
        for (const Ref<DisplayObject>& element : std::initializer_list<Ref<DisplayObject>>{
                 former.placed, former.img, former.pdc, former.mc, former.li, former.c, former.tf, former.sp3d })
            if (element)
                element->removeFromParent(true);
    }
}

QMovieClip::Item QMovieClip::itemOf(int layer, const Value& own) const
{
    Item item{ layer, own, {}, libObj, false };
    for (auto overlay = m_overlays.rbegin(); overlay != m_overlays.rend() && !item.isFromOverlay; ++overlay) {
        const Value entry = (*overlay)["mcObjs"][m_name]["frameLayer"][currFrame]["frame"][layer];
        if (!entry["libName"].isAbsent())
            item = { layer, entry, {}, *overlay, true };
    }
    item.keyframe = item.entry["keyframe"].isAbsent() ? item.entry : item.entry["keyframe"];
    return item;
}

void QMovieClip::showLayers(bool isFirst)
{
    const Ref<List> entries = currFrameObj["frame"].as<List>();
    const int count = entries ? entries->length() : 0;
    for (int index = 0; index < count && !isDispose; ++index) {
        const Item item = itemOf(index, entries->at(index));
        Layer& layer = m_layers[index];
        const Ref<QMovieClip> nested = layer.element == layer.mc.get() ? layer.mc : nullptr;
        const bool isChanged = !item.entry.isAbsent() && item.entry != layer.entry;
        if (nested && (!isChanged || item.keyframe == layer.keyframe) && drives(*nested)
            && (!isFirst || (currFrame == 0 && nested->currFrame != 0)))
            nested->nextFrame();
        if (!isChanged)
            continue;
        layer.entry = item.entry;
        try {
            showLayer(index, item);
        } catch (const std::runtime_error& error) {
            warn({ "卧槽，解析帧动画出现错误了:" + Text(error.what()) });
        }
    }
    if (isDispose)
        return;
    // What is left of the clip that it was before.
    for (auto layer = m_layers.lower_bound(count); layer != m_layers.end(); ++layer) {
        unwrap(layer->second);
        makeRoom(layer->second, nullptr);
    }
    maskLayers();
}

void QMovieClip::showLayer(int index, const Item& item)
{
    Layer& layer = m_layers[index];
    if (item.keyframe == layer.keyframe && layer.element)
        return place(layer, item);
    unwrap(layer);
    layer.keyframe = item.keyframe;
    const Ref<DisplayObject> element = elementFor(layer, item);
    if (isDispose) // Whoever heard of it has ended the clip.
        return element ? element->removeFromParent(true) : void();
    makeRoom(layer, element.get());
    layer.element = layer.placed = element;
    if (!element)
        return;
    place(layer, item);
    decorate(layer, item);
}

// Whatever else the layer has shown goes; emitters only stop.
void QMovieClip::makeRoom(Layer& layer, const DisplayObject* stays)
{
    if (layer.pdc && layer.pdc.get() != stays)
        layer.pdc->stop();
    if (layer.mc && layer.mc.get() != stays && layer.mc->parent())
        layer.mc->stopMovieClip();
    for (const Ref<DisplayObject>& element :
        std::initializer_list<Ref<DisplayObject>>{ layer.img, layer.mc, layer.li, layer.c, layer.tf })
        if (element && element.get() != stays)
            element->removeFromParent();
    if (!stays)
        layer.element = layer.placed = nullptr;
}

// Elements

Ref<DisplayObject> QMovieClip::elementFor(Layer& layer, const Item& item)
{
    const Value& keyframe = item.keyframe;
    if (keyframe["libName"].isAbsent()) {
        if (!keyframe["igd"].isAbsent()) {
            const Ref<QShap> shape = prepared(layer.c, item, [] { return make<QShap>(); });
            shape->clear();
            shape->drawCanvas(keyframe["igd"]);
            return shape;
        }
        return keyframe["text"].isAbsent() ? nullptr : textFor(layer, item);
    }

    Item found = item;
    Text link = keyframe["libName"].text();
    if (const auto replaced = m_replacedLinks.find(link.string()); replaced != m_replacedLinks.end()) {
        link = replaced->second.name;
        found.library = replaced->second.library;
    }
    const auto inEither = [&](const char* table) {
        const Value own = found.library.get(table)[link];
        return own.isAbsent() ? m_secondLibrary.get(table)[link] : own;
    };
    if (const Ref<Texture> texture = inEither("ts")["t"].as<Texture>())
        return item.isNamed("粒子_") ? emitterFor(layer, item) : imageFor(layer, item, texture);
    if (inEither("mcObjs").isAbsent()) {
        const Ref<LargeImage> image
            = prepared(layer.li, item, [&] { return make<LargeImage>(found.library, link, m_setsBlendMode); });
        image->setObject(found.library, link);
        return image;
    }
    if (found.library["mcObjs"][link].isAbsent())
        found.library = m_secondLibrary;
    if (item.isNamed("道具")) {
        dispatchEventWith(EVENT_MC_PROP, false, record({ { "libObj", found.library }, { "cfo", keyframe } }));
        return nullptr;
    }
    found.keyframe = record({ { "libName", link }, { "mcName", keyframe["mcName"] }, { "op", keyframe["op"] } });
    return clipFor(layer, found);
}

template <class T, class Make>
Ref<T> QMovieClip::prepared(Ref<T>& kept, const Item& item, const Make& makeOne)
{
    if (!kept)
        kept = makeOne();
    kept->touchable(touchable());
    kept->blendMode("auto");
    kept->img_depth(item.layer);
    kept->op = item.keyframe["op"];
    addChildToDepth(kept, item.layer);
    return kept;
}

Ref<DisplayObject> QMovieClip::imageFor(Layer& layer, const Item& item, const Ref<Texture>& texture)
{
    const Ref<QImage> image = prepared(layer.img, item, [&] { return make<QImage>(texture); });
    if (image->texture() != texture) {
        image->texture(texture);
        image->readjustSize();
    }
    image->color(m_color);
    const Text link = item.keyframe["libName"].text();
    if (m_setsBlendMode && item.library["jpgGroup"].as<Map>()) // Opaque ones need no blending.
        image->blendMode(item.library["jpgGroup"][link] && item.keyframe["al"] == 1 ? "none" : "auto");
    image->displayLibName(link);
    return image;
}

Ref<DisplayObject> QMovieClip::emitterFor(Layer& layer, const Item& item)
{
    const Text name = item.name();
    const bool isBound = item.isNamed("绑定粒子_");
    if (layer.pdc && layer.pdc->name != name) { // Its name tells what it emits.
        const Ref<QPDParticleSystem> former = std::exchange(layer.pdc, nullptr);
        removeBindDisplay(former);
        former->removeFromParent(true);
    }
    if (!layer.pdc) { // It may come from another layer, with its particles.
        const Ref<DisplayObject> other = isBound ? getBindDisplay(name) : getChildByName(name);
        if (const Ref<QPDParticleSystem> emitter = dynamic_cast<QPDParticleSystem*>(other.get())) {
            for (auto& [index, former] : m_layers)
                if (former.pdc == emitter) {
                    former.pdc = nullptr;
                    if (former.element == emitter.get())
                        former.element = former.placed = nullptr;
                }
            layer.pdc = emitter;
        }
    }
    if (!layer.pdc)
        layer.pdc = make<QPDParticleSystem>(libObj, name);
    layer.pdc->name = name;
    layer.pdc->touchable(touchable());
    layer.pdc->img_depth(item.layer);
    layer.pdc->op = item.keyframe["op"];
    layer.pdc->displayLibName(item.keyframe["libName"].text());
    layer.pdc->start();
    if (!isBound)
        addChildToDepth(layer.pdc, item.layer);
    return layer.pdc;
}

Ref<QMovieClip> QMovieClip::newClip(const Item& item)
{
    const Text link = item.keyframe["libName"].text();
    const Value clip = item.library["mcObjs"][link];
    const bool isPanel = clip.has("uiObj") || clip.has("uiObj9");
    const Value second = !m_secondLibrary.isAbsent() ? m_secondLibrary : item.isFromOverlay ? libObj : Value();
    Ref<QMovieClip> made;
    if (isPanel)
        made = make<QUI>(item.library, link, m_isInSkeleton);
    else
        made = make<QMovieClip>(item.library, link, 1, false, m_isInSkeleton, m_setsBlendMode, 1, second);
    if (!isPanel) {
        for (const auto& [name, isVisible] : m_hiddenLinks)
            made->visibleLinkDisplay(name, isVisible);
        for (const auto& [name, scale] : m_scaledLinks)
            made->scaleLinkDisplay(name, scale.first, scale.second);
    }
    for (const auto& [name, other] : m_replacedLinks)
        made->replaceLinkDisplay(name, other.name, other.library);
    made->addEventListener(EVENT_MC_NAME, bind<&QMovieClip::onNestedName>(this));
    return made;
}

void QMovieClip::onNestedName(const Ref<Event>& event) { dispatchEventWith(EVENT_MC_NAME, false, event->data); }

Ref<DisplayObject> QMovieClip::clipFor(Layer& layer, const Item& item)
{
    if (layer.mc && (layer.mc->libObj != item.library || layer.mc->mcName() != item.keyframe["libName"].text()))
        std::exchange(layer.mc, nullptr)->dispose();
    const bool isShown = layer.mc && layer.mc->parent() == this;
    const Ref<QMovieClip> clip = prepared(layer.mc, item, [&] { return newClip(item); });
    if (isShown) {
        if (drives(*clip))
            clip->nextFrame();
        return clip;
    }
    clip->color(m_color);
    clip->timeScale(realTimeScale);
    if (m_isPlaying && !keepsTime(*clip))
        clip->gotoAndPlay2(0);
    else
        clip->gotoAndStop2(0);
    dispatchEventWith(EVENT_ADD_MOVIE_CLIP, false, clip);
    return clip;
}

Ref<DisplayObject> QMovieClip::textFor(Layer& layer, const Item& item)
{
    const Value text = item.keyframe["text"], format = text["tf"];
    if (!layer.tf) {
        const auto number = [](const Value& value, double usual) { return value.isAbsent() ? usual : value.number(); };
        layer.tf = make<QTextField>(text["val"].toText(), number(format["size"], 12),
            static_cast<unsigned>(format["color"].integer()), number(text["w"], QTextField::none),
            static_cast<bool>(format["bold"]), format["font"].text(), Util::getFilterArr(text["farr"]),
            number(format["leading"], QTextField::none), number(text["h"], QTextField::none), false, text);
    } else {
        layer.tf->text(text["val"].toText());
    }
    layer.tf->touchable(touchable());
    layer.tf->img_depth(item.layer);
    layer.tf->op = item.keyframe["op"];
    addChildToDepth(layer.tf, item.layer);
    return layer.tf;
}

// Above all elements of lower layers.
void QMovieClip::addChildToDepth(const Ref<DisplayObject>& element, int depth)
{
    int index = 0, place = 0; // Among the others.
    for (const Ref<DisplayObject>& child : children()) {
        if (child == element)
            continue;
        ++index;
        if (const auto* other = dynamic_cast<const IDisplay*>(child.get()); other && other->img_depth() < depth)
            place = index;
    }
    if (element->parent() != this || getChildIndex(element) != place)
        addChildAt(element, place);
}

// Place and look

void QMovieClip::place(Layer& layer, const Item& item)
{
    const Value alpha = item.entry["al"];
    layer.placed->alpha(alpha.isAbsent() ? 1 : alpha.number());
    if (layer.element == layer.pdc.get())
        return placeEmitter(*layer.pdc, item);
    if (item.entry["matrix"].isAbsent()) { // A drawing has its place in itself.
        const Value scale = item.library["inputScale"];
        layer.placed->scale(scale.isAbsent() ? 1 : scale.number());
        return;
    }
    layer.placed->transformationMatrix(matrixOf(item.entry));
    layer.placed->pivotX(item.keyframe["cx"].number());
    layer.placed->pivotY(item.keyframe["cy"].number());
}

void QMovieClip::placeEmitter(QPDParticleSystem& emitter, const Item& item)
{
    const bool isBound = emitter.parent() != this;
    Matrix place = matrixOf(item.entry);
    if (isBound)
        place = transformationMatrix() * place;
    const Ref<Quad> measure = make<Quad>(1, 1); // Takes the matrix apart.
    measure->transformationMatrix(place);
    emitter.scaleX(measure->scaleX());
    emitter.scaleY(measure->scaleY());
    emitter.rotation(measure->rotation() - std::numbers::pi / 2); // What is upright emits upwards.
    if (isBound)
        return bindDisplay(&emitter, Point{ place.tx - x(), place.ty - y() });
    emitter.x(place.tx);
    emitter.y(place.ty);
}

void QMovieClip::decorate(Layer& layer, const Item& item)
{
    const Ref<DisplayObject> element = layer.element;
    const Text name = item.name();
    if (const Text mode = item.keyframe["blendMode"].text(); BlendMode::named(mode))
        element->blendMode(mode);
    const Value look = mcObj["dObj"][currFrame][name];
    if (std::exchange(layer.isAltered, !look.isAbsent())) {
        element->filter(nullptr);
        element->color(m_color);
    }

    const Value space = item.keyframe["obj3d"];
    if (!space.isAbsent()) {
        if (!layer.sp3d)
            layer.sp3d = make<QSprite3D>();
        const Ref<QSprite3D> solid = layer.sp3d;
        solid->addIDisplay(element);
        addChildToDepth(solid, item.layer);
        solid->pivotX(space["cx"].number());
        solid->pivotY(space["cy"].number());
        solid->x(space["x"].number());
        solid->y(space["y"].number());
        solid->scaleX(space["scaleX"].number());
        solid->scaleY(space["scaleY"].number());
        solid->scaleZ(space["scaleZ"].number());
        solid->rotationX(space["rotationX"].number());
        solid->rotationY(space["rotationY"].number());
        solid->rotationZ(space["rotationZ"].number());
    } else if (layer.sp3d) {
        layer.sp3d->removeFromParent();
    }

    if (auto* image = dynamic_cast<Image*>(element.get()))
        image->maskThreshold = item.isNamed("异形遮罩") ? 0.5 : 0;
    if (!name.isEmpty() && item.isNamed("圆形遮罩"))
        section(layer);
    const Ref<DisplayObject> placed = layer.placed;
    if (!name.isEmpty() || !item.keyframe["libName"].isAbsent())
        placed->name = name;
    applyLinks(*element); // From here on a listener may end the clip, and the layer with it.
    if (!name.isEmpty()) {
        if (item.isNamed("_btn"))
            ButtonLogic::formatButtonLogic(placed);
        if (!look.isAbsent())
            overrideLook(*placed, look);
        dispatchEventWith(EVENT_MC_NAME, false, placed);
    }
    if (item.keyframe["isTf"])
        dispatchEventWith(EVENT_MC_FONT, false, placed);
}

void QMovieClip::overrideLook(DisplayObject& element, const Value& look)
{
    if (!look["col"].isAbsent())
        element.color(static_cast<unsigned>(look["col"].integer()) & 0xFFFFFF);
    if (!look["al"].isAbsent())
        element.alpha(look["al"].number());
    if (!look["scale"].isAbsent())
        element.scale(look["scale"].number());
    if (const Text mode = look["b"].text()) {
        Util::addBlendMode(mode);
        if (BlendMode::named(mode))
            element.blendMode(mode);
    }
    if (look.has("bri") || look.has("co") || look.has("hu") || look.has("sa")) {
        const Ref<ColorMatrixFilter> filter = make<ColorMatrixFilter>();
        filter->adjustBrightness(look["bri"].number());
        filter->adjustContrast(look["co"].number());
        filter->adjustHue(look["hu"].number());
        filter->adjustSaturation(look["sa"].number());
        element.filter(filter);
    }
}

// An upright picture gives way to one that shows in part, anything else gets a mask.
void QMovieClip::section(Layer& layer)
{
    const Ref<QImage> image = dynamic_cast<QImage*>(layer.element.get());
    if (!image || !image->matrix().isUpright()) {
        layer.placed = make<QQuadSectionMovieClip>(layer.element);
        return;
    }
    const Ref<QQuadSection> section = make<QQuadSection>(image->box().width, image->box().height, image->color());
    section->texture(image->texture());
    section->op = image->op;
    section->img_depth(image->img_depth());
    section->place(image->x(), image->y(), image->scaleX(), image->scaleY(), 0, 0);
    section->pivotX(image->pivotX());
    section->pivotY(image->pivotY());
    section->alpha(image->alpha());
    if (const Ref<Container> parent = image->parent()) {
        parent->addChildAt(section, parent->getChildIndex(image));
        image->removeFromParent();
    }
    layer.placed = section;
}

void QMovieClip::unwrap(Layer& layer)
{
    if (layer.placed == layer.element)
        return;
    if (layer.element->parent().get() == layer.placed.get()) {
        layer.element->mask(nullptr);
        layer.element->removeFromParent();
    }
    layer.placed->removeFromParent(true);
    layer.placed = layer.element;
}

void QMovieClip::applyLinks(DisplayObject& element)
{
    const auto* display = dynamic_cast<const IDisplay*>(&element);
    if (!display)
        return;
    const std::string link = display->displaySrcLibName().string();
    if (const auto scaled = m_scaledLinks.find(link); scaled != m_scaledLinks.end())
        scaleElement(element, scaled->second.first, scaled->second.second);
    if (const auto hidden = m_hiddenLinks.find(link); hidden != m_hiddenLinks.end())
        element.visible(hidden->second);
}

// An element may mask the next ones. All layers count, also those that have not changed.
void QMovieClip::maskLayers()
{
    static constexpr std::string_view mark = "mask";
    const Value table = mcObj["maskObj"][currFrame];
    Ref<DisplayObject> mask;
    int left = 0;
    bool isInverted = false;
    for (auto& [index, layer] : m_layers) {
        const Ref<DisplayObject> shown = layer.placed;
        if (!shown || !shown->parent())
            continue;
        if (mask) {
            shown->mask(mask);
            shown->maskInverted(isInverted);
            layer.isMasked = true;
            if (--left <= 0)
                mask = nullptr;
        } else if (std::exchange(layer.isMasked, false)) {
            shown->mask(nullptr);
        }
        const Text name = layer.keyframe["mcName"].text();
        const Value entry = table.isAbsent() ? Value() : table[getChildIndex(shown)];
        if (!entry.isAbsent()) {
            mask = shown;
            left = entry["num"].integer();
        }
        isInverted = isInverted || name.contains("反向");
        if (const std::size_t at = name.view().find(mark); at != std::string_view::npos) {
            mask = shown;
            left = Value(name.view().substr(at + mark.size())).integer();
        }
    }
}
