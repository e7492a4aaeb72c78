// What a frame shows: an element for each layer, which is reused for as long as the layer shows the same kind.

#include "engine/assets/clip_frames.h"
#include "engine/base/Util.h"
#include "engine/movie/ClipEffects.h"
#include "engine/movie/ExecQScript.h"
#include "engine/movie/QMovieClip_layers.h"
#include "shell/warn.h"

// Turns the current frame's entries into display objects, one layer after another from the lowest.
// A pass looks for an overlay's entry, steps nested clips, and rebuilds a layer only when its
// entry has changed. For a new keyframe it picks the kind of element from what is linked, reuses
// the one the layer has kept, clears away the others, then places and decorates it. A nested clip
// that still waits for its record halts the pass, which resumes behind it later. Masks come last,
// since they reach across layers.
QMovieClip::QMovieClip() = default;
QMovieClip::~QMovieClip() = default;

// With entry and keyframe empty, the next pass takes each entry present as changed. The elements
// stay, so that the new record can reuse them.
void QMovieClip::forgetLayers()
{
    for (auto& [index, layer] : m_layers)
        layer.entry = layer.keyframe = {};
}

void QMovieClip::disposeLayerImg()
{
    for (auto& [index, layer] : m_layers) { // The layers stay, since one may just be shown.
        // The layer is emptied before its elements go, so whatever a removal sets off finds
        // nothing left in it. The local copy holds the references until the loop ends.
        const Layer former = std::exchange(layer, {});
        for (const Ref<DisplayObject>& element : std::initializer_list<Ref<DisplayObject>>{
                 former.placed, former.img, former.pdc, former.mc, former.li, former.c, former.tf, former.sp3d })
            if (element)
                element->removeFromParent(true);
    }
}

// The overlays are searched from the last to the first, and the first entry with a libName for the
// same clip name, frame and layer wins. Without one, the clip's own entry and library stand.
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

void QMovieClip::giveAway(const DisplayObject& element)
{
    for (auto& [index, layer] : m_layers)
        if (layer.element.get() == &element)
            layer.isGivenAway = true;
}

void QMovieClip::showLayers(int first)
{
    const Ref<List> entries = currFrameObj["frame"].as<List>();
    const int count = entries ? entries->length() : 0;
    for (int index = first; index < count && !isDispose; ++index) {
        const Item item = itemOf(index, entries->at(index));
        Layer& layer = m_layers[index];
        if (layer.isGivenAway)
            continue;
        const Ref<QMovieClip> nested = layer.element == layer.mc.get() ? layer.mc : nullptr;
        const bool isChanged = !item.entry.isAbsent() && item.entry != layer.entry;
        // A nested clip takes at most one step here in a pass. When the keyframe changes, the step
        // is left to clipFor, or the clip would advance twice. While m_isFirst holds, only a
        // nested clip away from frame 0 is stepped, and only while this one is at frame 0.
        if (nested && (!isChanged || item.keyframe == layer.keyframe) && drives(*nested)
            && (!m_isFirst || (currFrame == 0 && nested->currFrame != 0)))
            nested->nextFrame();
        if (!isChanged)
            continue;
        // Noted before the attempt, so an entry that throws is not tried again in the next pass
        // unless it differs.
        layer.entry = item.entry;
        try {
            showLayer(index, item);
        } catch (const std::runtime_error& error) {
            warn({ "卧槽，解析帧动画出现错误了:" + Text(error.what()) });
        }
        // The pass stops here with the masks still to do, and onNestedReady goes on with the next
        // layer. If layer 2 has to wait, layers 0 to 2 have had their turn and showing resumes at
        // 3.
        if (layer.mc && layer.element == layer.mc.get() && layer.mc->isGetWorkering) {
            m_isWaiting = true;
            m_awaited = layer.mc.get();
            layer.mc->addEventListener(EVENT_MC_FRAME_GET_WORKER_FIN, bind<&QMovieClip::onNestedReady>(this));
            return;
        }
    }
    if (isDispose)
        return;
    // The layers left of the clip that this was before.
    for (auto layer = m_layers.lower_bound(count); layer != m_layers.end(); ++layer) {
        unwrap(layer->second);
        makeRoom(layer->second, nullptr);
    }
    maskLayers();
}

void QMovieClip::onNestedReady(const Ref<Event>& event)
{
    const Ref<QMovieClip> nested = dynamic_cast<QMovieClip*>(event->currentTarget.get());
    nested->removeEventListener(EVENT_MC_FRAME_GET_WORKER_FIN, bind<&QMovieClip::onNestedReady>(this));
    // Another record may have ended the wait through setRecord, and then this late report must not
    // continue the former pass.
    if (m_awaited != nested.get())
        return;
    m_awaited = nullptr;
    m_isWaiting = false;
    for (auto& [index, layer] : m_layers)
        if (layer.mc == nested) {
            place(layer, itemOf(index, layer.entry)); // The nested clip's record came with a scale of its own.
            return showFrom(index + 1);
        }
}

void QMovieClip::showLayer(int index, const Item& item)
{
    Layer& layer = m_layers[index];
    // Within one keyframe only place and alpha are renewed. If frames 4 to 8 share a keyframe,
    // frame 4 builds the element and frames 5 to 8 merely move it.
    if (item.keyframe == layer.keyframe) {
        if (layer.element)
            place(layer, item);
        return;
    }
    unwrap(layer);
    layer.keyframe = item.keyframe;
    layer.masks = {};
    const Ref<DisplayObject> element = elementFor(layer, item);
    if (isDispose) // Whoever heard of it has ended the clip.
        return element ? element->removeFromParent(true) : void();
    // This has to wait for elementFor, since only then is it known which of the kept objects
    // stays.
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
    if (layer.mc && layer.mc.get() != stays && layer.mc->parent()) {
        layer.mc->stopMovieClip();
        for (const Bound& bound : std::vector(layer.mc->m_bound))
            bound.display->removeFromParent();
    }
    for (const Ref<DisplayObject>& element :
        std::initializer_list<Ref<DisplayObject>>{ layer.img, layer.mc, layer.li, layer.c, layer.tf, layer.pdc })
        if (element && element.get() != stays) { // It may come back in another keyframe.
            // Mask and filter come off here, since the kept element would bring them back in a
            // later keyframe. isAltered still speaks of the former keyframe, as decorate renews it
            // only afterwards.
            if (layer.isMasked)
                element->mask(nullptr);
            if (layer.isAltered)
                element->filter(nullptr);
            if (element != layer.pdc.get())
                element->removeFromParent();
        }
    if (stays)
        return;
    if (layer.sp3d)
        layer.sp3d->removeFromParent();
    layer.element = layer.placed = nullptr;
}

// Elements

Ref<DisplayObject> QMovieClip::elementFor(Layer& layer, const Item& item)
{
    const Value& keyframe = item.keyframe;
    layer.isOpaque = false;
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
    layer.isOpaque = m_setsBlendMode && found.library["jpgGroup"][link];
    const auto inEither = [&](const char* table) {
        const Value own = found.library.get(table)[link];
        return own.isAbsent() ? srcLibObj.get(table)[link] : own;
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
        found.library = srcLibObj;
    if (item.isNamed("道具")) {
        dispatchEventWith(EVENT_MC_PROP, false, record({ { "libObj", found.library }, { "cfo", keyframe } }));
        return nullptr;
    }
    // clipFor and newClip get the replaced link as libName and the original one as source. If a is
    // replaced by b, the kept clip is later compared with b, while a is still known as its source.
    found.keyframe = record({ { "libName", link }, { "source", keyframe["libName"] }, { "mcName", keyframe["mcName"] },
        { "op", keyframe["op"] } });
    return clipFor(layer, found);
}

template <class T, class Make>
Ref<T> QMovieClip::prepared(Ref<T>& kept, const Item& item, const Make& makeOne)
{
    // The maker runs only while the layer has kept none of this kind. Touchability is renewed just
    // for an object without a parent, so one that stays on display keeps its own.
    if (!kept)
        kept = makeOne();
    if (!kept->parent())
        kept->touchable(touchable());
    kept->img_depth(item.layer);
    kept->op = item.keyframe["op"];
    addChildToDepth(kept, item.layer);
    return kept;
}

Ref<DisplayObject> QMovieClip::imageFor(Layer& layer, const Item& item, const Ref<Texture>& texture)
{
    // Asked before prepared, which puts the image on display. An image that was there keeps its
    // colour, a returning one takes the clip's.
    const bool isShown = layer.img && layer.img->parent();
    const Ref<QImage> image = prepared(layer.img, item, [&] { return make<QImage>(texture); });
    if (image->texture() != texture) {
        image->texture(texture);
        if (!isNoreadjustSize)
            image->readjustSize();
    }
    if (!isShown)
        image->color(m_color);
    image->displayLibName(item.keyframe["libName"].text());
    return image;
}

// Whether the layer shows something else in this frame.
bool QMovieClip::isLeft(const QPDParticleSystem& emitter, int layer) const
{
    // The frame's entry is asked, because the layer itself still holds the former keyframe if its
    // turn comes later in the pass.
    return itemOf(layer, currFrameObj["frame"][layer]).name() != emitter.name;
}

Ref<DisplayObject> QMovieClip::emitterFor(Layer& layer, const Item& item)
{
    const Text name = item.name();
    const bool isBound = item.isNamed("绑定粒子_");
    if (layer.pdc && layer.pdc->name != name) { // The emitter's name tells what it emits.
        const Ref<QPDParticleSystem> former = std::exchange(layer.pdc, nullptr);
        removeBindDisplay(former);
        former->removeFromParent(true);
    }
    // If an emitter moves from layer 3 to layer 1, layer 1 has its turn first and sees in the
    // frame that layer 3 now bears another name. It takes the emitter over, and layer 3 then has
    // none left to stop.
    for (auto& [index, former] : m_layers) // The emitter may come from another layer, with its particles.
        if (!layer.pdc && former.pdc && isLeft(*former.pdc, index) && former.pdc->name == name) {
            layer.pdc = std::exchange(former.pdc, nullptr);
            if (former.element == layer.pdc.get())
                former.element = former.placed = nullptr;
        }
    if (!layer.pdc)
        layer.pdc = make<QPDParticleSystem>(libObj, name);
    layer.pdc->name = name;
    layer.pdc->touchable(touchable());
    layer.pdc->img_depth(item.layer);
    layer.pdc->op = item.keyframe["op"];
    layer.pdc->displayLibName(item.keyframe["libName"].text());
    layer.pdc->start();
    // A bound emitter is not added to the clip's children. placeEmitter tells by the parent that
    // it has to bind it.
    if (!isBound)
        addChildToDepth(layer.pdc, item.layer);
    return layer.pdc;
}

// A kind of clip that stands above this one, and knows it.
static Ref<QMovieClip> makeByName(const char* name, Arguments given)
{
    return static_cast<QMovieClip*>(Class::named(name)->create(given).get());
}

Ref<QMovieClip> QMovieClip::newClip(const Item& item)
{
    const Text link = item.keyframe["libName"].text();
    const Value clip = item.library["mcObjs"][link];
    const bool isPanel = clip.has("uiObj") || clip.has("uiObj9");
    // A second library that this clip has is handed on. Otherwise a clip from an overlay gets this
    // clip's library, as the overlay may lack what it links to.
    const Value second = !srcLibObj.isAbsent() ? srcLibObj : item.isFromOverlay ? libObj : Value();
    const Ref<QMovieClip> made = makeInside(this, item.library, link, [&]() -> Ref<QMovieClip> {
        if (isPanel)
            return makeByName("QUI", { item.library, link, m_isInSkeleton });
        if (item.name().startsWith("qbook"))
            return makeByName(
                "QBookMovieClip", { item.library, link, 1, false, m_isInSkeleton, m_setsBlendMode, 1, second });
        return make<QMovieClip>(item.library, link, 1, false, m_isInSkeleton, m_setsBlendMode, 1, second);
    });
    made->keepSourceLink(item.keyframe["source"].text());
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
    // Must be read before prepared adds the clip. A clip already on display, here or in the
    // layer's solid, goes on by one frame if this one drives it, say from 4 to 5, whereas a
    // returning one starts at 0.
    const Ref<Container> outer = layer.mc ? layer.mc->parent() : nullptr;
    const bool isShown = outer && (outer == this || outer == layer.sp3d.get());
    const Ref<QMovieClip> clip = prepared(layer.mc, item, [&] { return newClip(item); });
    if (isShown) {
        if (drives(*clip))
            clip->nextFrame();
        return clip;
    }
    clip->color(m_color);
    clip->timeScale(realTimeScale);
    const bool plays = m_isPlaying || m_isStepped;
    if (plays && !keepsTime(*clip)) {
        clip->gotoAndPlay2(0);
    } else {
        clip->gotoAndStop2(0);
        if (plays)
            clip->playNested(false);
    }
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
    // The field exists by now, so prepared never calls this maker and only puts the field in its
    // layer.
    return prepared(layer.tf, item, [&] { return layer.tf; });
}

// Nearly all elements are images, and there the search for the class would take longest.
static int depthOf(const DisplayObject& child)
{
    const auto* element = typeid(child) == typeid(QImage) ? static_cast<const QImage*>(&child)
                                                           : dynamic_cast<const IDisplay*>(&child);
    return element ? element->img_depth() : IDisplay::noLayer;
}

// The element's place is above all elements of lower layers.
void QMovieClip::addChildToDepth(const Ref<DisplayObject>& element, int depth)
{
    // The others are counted without the element, so the result is its index once it is taken out.
    // With others of depth 0, 2 and 5, a depth of 3 gives place 2. Children without a layer are
    // counted but never decide the place, and those of equal depth end up above.
    int index = 0, place = 0; // The element's place among the others.
    for (const Ref<DisplayObject>& child : children()) {
        if (child == element)
            continue;
        ++index;
        if (const int other = depthOf(*child); other != noLayer && other < depth)
            place = index;
    }
    if (element->parent() != this || getChildIndex(element) != place)
        addChildAt(element, place);
}
