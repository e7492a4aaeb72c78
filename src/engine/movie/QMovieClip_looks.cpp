// The places and looks of a frame's elements: transforms, colours, masks and what their names ask for.

#include "display/filter.h"
#include "engine/assets/clip_frames.h"
#include "engine/base/Util.h"
#include "engine/movie/ButtonLogic.h"
#include "engine/movie/ClipEffects.h"
#include "engine/movie/QMovieClip_layers.h"
#include "engine/movie/QQuadSection.h"

#include <numbers>

static std::string sourceLinkOf(const DisplayObject& element)
{
    const auto* display = dynamic_cast<const IDisplay*>(&element);
    return display ? display->displaySrcLibName().string() : std::string();
}

void QMovieClip::place(Layer& layer, const Item& item)
{
    const Value alpha = item.entry["al"];
    layer.placed->alpha(alpha.isAbsent() ? 1 : alpha.number());
    // The mode of an opaque picture depends on its alpha, so it is chosen again here, after alpha
    // is set. An altered one is left alone, because its look may have brought a blend mode of its
    // own.
    if (layer.isOpaque && !layer.isAltered)
        blend(layer, item);
    if (layer.element == layer.pdc.get()) {
        placeEmitter(*layer.pdc, item);
    } else if (item.entry["matrix"].isAbsent()) { // A drawing has its place in itself.
        const Value scale = item.library["inputScale"];
        layer.placed->scale(scale.isAbsent() ? 1 : scale.number());
    } else {
        layer.placed->transformationMatrix(matrixOf(item.entry));
        layer.placed->pivotX(item.keyframe["cx"].number());
        layer.placed->pivotY(item.keyframe["cy"].number());
    }
    // Comes after the matrix, which would otherwise overwrite the scale.
    if (m_scaledLinks.empty())
        return;
    if (const auto scaled = m_scaledLinks.find(sourceLinkOf(*layer.element)); scaled != m_scaledLinks.end())
        scaleElement(*layer.placed, scaled->second.first, scaled->second.second);
}

void QMovieClip::blend(Layer& layer, const Item& item)
{
    const Text own = item.keyframe["blendMode"].text();
    // At alpha 1 an opaque picture gets "none", at 0.5 it gets "auto". A valid mode in the
    // keyframe goes before both.
    const bool isSolid = layer.isOpaque && layer.placed->alpha() == 1;
    layer.element->blendMode(BlendMode::named(own) ? own : Text(isSolid ? "none" : "auto"));
}

void QMovieClip::placeEmitter(QPDParticleSystem& emitter, const Item& item)
{
    const bool isBound = emitter.parent() != this;
    Matrix place = matrixOf(item.entry);
    // A bound emitter lives outside the clip, so the clip's own matrix has to be applied too, and
    // bindDisplay gets the distance from the clip's position. For a clip at x 100 with scale 2 and
    // no pivot or rotation, a tx of 10 becomes 120, and the distance is 20.
    if (isBound)
        place = transformationMatrix() * place;
    const Ref<Quad> measure = make<Quad>(1, 1); // The quad takes the matrix apart.
    measure->transformationMatrix(place);
    emitter.scaleX(measure->scaleX());
    emitter.scaleY(measure->scaleY());
    emitter.skewX(measure->skewX());
    emitter.skewY(measure->skewY());
    emitter.rotation(measure->rotation() - std::numbers::pi / 2); // What is upright emits upwards.
    if (isBound)
        return bindDisplay(&emitter, Point{ place.tx - QSprite::x(), place.ty - QSprite::y() });
    emitter.x(place.tx);
    emitter.y(place.ty);
}

void QMovieClip::decorate(Layer& layer, const Item& item)
{
    const Ref<DisplayObject> element = layer.element;
    const Text name = item.name();
    const Value look = mcObj["dObj"][currFrame][name];
    // The exchange yields what the former keyframe did, so filter and colour are reset only if a
    // look had been set. Alpha, scale and blend mode are renewed by place and blend.
    if (std::exchange(layer.isAltered, !look.isAbsent())) {
        element->filter(nullptr);
        element->color(m_color);
    }
    blend(layer, item);

    turnInSpace(layer, item);
    if (auto* image = dynamic_cast<Image*>(element.get()))
        image->maskThreshold = item.isNamed("异形遮罩") ? 0.5 : 0;
    // Follows turnInSpace, because section takes over the image's position in whatever parent it
    // has by then, the clip or the solid.
    if (!name.isEmpty() && item.isNamed("圆形遮罩"))
        section(layer);
    // Together with element above, this reference keeps the objects alive if a listener ends the
    // clip. Nothing after the first event may read layer.
    const Ref<DisplayObject> placed = layer.placed;
    if (!name.isEmpty() || !item.keyframe["libName"].isAbsent())
        placed->name = name;
    // A listener may end the clip from here on, and the layer with it.
    if (!name.isEmpty()) {
        if (item.isNamed("_btn"))
            ButtonLogic::formatButtonLogic(placed);
        if (!look.isAbsent())
            overrideLook(*placed, look);
        dispatchEventWith(EVENT_MC_NAME, false, placed);
    }
    if (item.keyframe["isTf"])
        dispatchEventWith(EVENT_MC_FONT, false, placed);
    if (const auto hidden = m_hiddenLinks.find(sourceLinkOf(*element)); hidden != m_hiddenLinks.end())
        element->visible(hidden->second);
}

void QMovieClip::turnInSpace(Layer& layer, const Item& item)
{
    const Value space = item.keyframe["obj3d"];
    if (space.isAbsent()) {
        if (layer.sp3d)
            layer.sp3d->removeFromParent();
        return;
    }
    if (!layer.sp3d)
        layer.sp3d = make<QSprite3D>();
    const Ref<QSprite3D> solid = layer.sp3d;
    const Ref<DisplayObject> element = layer.element;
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
}

void QMovieClip::overrideLook(DisplayObject& element, const Value& look)
{
    // The mask drops what lies above the 24 bits of the colour, so 0xFF336699 becomes 0x336699.
    if (!look["col"].isAbsent())
        element.color(static_cast<unsigned>(look["col"].integer()) & 0xFFFFFF);
    if (!look["al"].isAbsent())
        element.alpha(look["al"].number());
    if (!look["scale"].isAbsent()) {
        element.scale(look["scale"].number());
        if (auto* display = dynamic_cast<IDisplay*>(&element))
            display->forgetMatrix();
    }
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
    // A wrapper may hold the element as its child. It is taken out first, so that disposing of the
    // wrapper does not reach it. An image behind a quad section has already left its parent.
    if (layer.element->parent().get() == layer.placed.get()) {
        layer.element->mask(nullptr);
        layer.element->removeFromParent();
    }
    layer.placed->removeFromParent(true);
    layer.placed = layer.element;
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
            // For a name with mask3, left starts at 3, and the next three shown layers bring it to
            // 2, 1 and 0. A count of 0 or 1 masks one layer, since it is tested only after the
            // mask is set.
            if (--left <= 0)
                mask = nullptr;
        } else if (std::exchange(layer.isMasked, false)) {
            shown->mask(nullptr);
        }
        const Text name = layer.keyframe["mcName"].text();
        // The table goes by the child's index, not by the layer's. The entry found is kept, so it
        // still holds in later frames of the keyframe that have none.
        if (const Value entry = table.isAbsent() ? Value() : table[getChildIndex(shown)]; !entry.isAbsent())
            layer.masks = entry;
        if (!layer.masks.isAbsent()) {
            mask = shown;
            left = layer.masks["num"].integer();
        }
        isInverted = isInverted || name.contains("反向");
        // Read after the table, so a count in the name wins over the table's.
        if (const std::size_t at = name.view().find(mark); at != std::string_view::npos) {
            mask = shown;
            left = Value(name.view().substr(at + mark.size())).integer();
        }
    }
}
