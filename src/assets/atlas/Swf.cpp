#include "assets/atlas/Swf.h"

#include "assets/atlas/SwfFilter.h"
#include "device/deflate.h"
#include "device/device.h"
#include "display/particle/particle_system.h"
#include "display/stage.h"
#include "object/json.h"
#include "object/stack.h"
#include "object/statics.h"

#include <numbers>

REFLECT(Swf, Object, init, gpuRoot, canShowColorFilter, DicFont, maxBytesAsy, createDisplayObject, createSprite,
    createImage, createS9Image, createTextField, createMovieClip, creat每帧清理MovieClip, creatParticle, hasSprite,
    hasImage, hasS9Image, hasMovieClip, hasParticle, onCheckDataForFilterAndColor, changeColorFil, changeColor,
    mergerSwfData, mergerSwfDataBytes, readonly(swfData), readonly(assets), readonly(swfUpdateManager), SwfName,
    textureSmoothing);

// A restart builds a new root, on which the libraries that are read from then on listen.
static const Statics statics(Lifetime::Restart, Swf::gpuRoot);

namespace {

constexpr double radians = std::numbers::pi / 180;
constexpr int largestPool = 10000; // What a clip holds of one symbol. A wild count must not take the memory.

std::string_view withoutMark(std::string_view json) // A byte-order mark may stand in front.
{
    return json.starts_with("\xEF\xBB\xBF") ? json.substr(3) : json;
}

TextFormat formatOf(const Value& data)
{
    TextFormat format;
    const Value font = data["font"], fallback = Swf::DicFont["default"];
    if (const Value mapped = Swf::DicFont[font]; !font.isAbsent() && !mapped.isAbsent())
        format.font = mapped.text();
    else if (!fallback.isAbsent() && (font.isAbsent() || font == "Arial" || font == "_sans"))
        format.font = fallback.text();
    else if (!font.isAbsent())
        format.font = font.text();
    if (data["size"].number() > 0)
        format.size = data["size"].number();
    if (data["color"].number() > 0)
        format.color = toUint32(data["color"].number());
    const Value align = data["align"];
    format.align = align == "左" || align == "left" ? TextFormat::Align::Left
        : align == "右" || align == "right"         ? TextFormat::Align::Right
                                                    : TextFormat::Align::Center;
    format.italic = static_cast<bool>(data["italic"]);
    format.bold = static_cast<bool>(data["bold"]);
    return format;
}

} // namespace

void Swf::init(const Ref<Container>& root)
{
    if (!gpuRoot)
        gpuRoot = root;
}

void Swf::construct(
    const Ref<Bytes>& bytes, const Ref<AssetStore>& assets, const Function& done, const Ref<Container>& root)
{
    if (!root)
        throw Error("要使用Swf，请先调用Swf.init");
    _assets = assets;
    _swfUpdateManager = make<SwfUpdateManager>(root);
    std::string json = inflate(bytes->data);
    const auto read = [self = Ref(this), done](const std::string& json) {
        self->_swfDatas = parseJson(withoutMark(json));
        done(self);
    };
    if (double(json.size()) / (1 << 20) <= maxBytesAsy)
        return read(json);
    const auto waiting = std::make_shared<Timer>();
    *waiting = Device::current().after(0, [read, json = std::move(json), waiting, self = Ref(this)] {
        waiting->stop();
        if (self->_assets)
            read(json);
    });
}

void Swf::dispose(bool disposeAssets)
{
    if (_swfUpdateManager)
        _swfUpdateManager->dispose();
    if (disposeAssets && _assets)
        _assets->purge();
    _assets = nullptr;
    _swfDatas = {};
    _swfUpdateManager = nullptr;
    retire();
}

Ref<DisplayObject> Swf::createDisplayObject(const Text& name)
{
    for (const char* type : { "img", "spr", "mc", "text", "s9", "particle" })
        if (!record(type, name).isAbsent())
            return create(type, name);
    return nullptr;
}

Ref<DisplayObject> Swf::create(const Text& type, const Text& name, const Value& data)
{
    checkStack(); // A damaged library may have a symbol that holds itself.
    if (type == "img")
        return createImage(name, data);
    if (type == "spr")
        return createSprite(name, data);
    if (type == "mc")
        return createMovieClip(name, data);
    if (type == "text")
        return createTextField(name, data);
    if (type == "s9")
        return createS9Image(name, data);
    return type == "particle" ? creatParticle(name) : nullptr;
}

template <class T>
void Swf::name(T& object, const Text& symbol)
{
    object.classLink = symbol;
    object.swfName = SwfName;
}

Ref<SwfSprite> Swf::createSprite(const Text& symbol, const Value& data)
{
    const Value children = record("spr", symbol);
    const auto* all = children.as<List>();
    if (!all)
        return nullptr;
    const Ref<SwfSprite> sprite = make<SwfSprite>();
    for (std::size_t index = metaDataOf(children).isAbsent() ? 0 : 1; index < all->items.size(); ++index)
        if (const Ref<DisplayObject> child = createChild(all->items[index]))
            sprite->addChild(child);
    onCheckDataForFilterAndColor(sprite, data);
    sprite->data = data;
    name(*sprite, symbol);
    sprite->setSpriteData(children);
    return sprite;
}

Ref<DisplayObject> Swf::createChild(const Value& descriptor)
{
    const Ref<DisplayObject> child
        = descriptor.as<List>() ? nullptr : create(descriptor["type"].text(), descriptor["url"].text(), descriptor);
    if (!child)
        return nullptr;
    child->name = descriptor["name"].text();
    child->skewX(descriptor["skewx"].number() * radians);
    child->skewY(descriptor["skewy"].number() * radians);
    child->alpha(descriptor["alpha"].number());
    if (auto* particles = dynamic_cast<ParticleSystem*>(child.get())) {
        particles->emitterX = descriptor["x"].number();
        particles->emitterY = descriptor["y"].number();
        return child;
    }
    child->x(descriptor["x"].number());
    child->y(descriptor["y"].number());
    if (descriptor["type"] != "s9") { // A nine-slice got its size when it was made.
        child->scaleX(descriptor["sx"].number());
        child->scaleY(descriptor["sy"].number());
    }
    return child;
}

Ref<SwfImage> Swf::createImage(const Text& symbol, const Value& data)
{
    const Value image = record("img", symbol);
    const auto* entries = image.as<List>();
    const Ref<Texture> texture = textureOf(symbol);
    if (!entries || !texture)
        return nullptr;
    const Ref<SwfImage> made = make<SwfImage>(texture);
    made->textureSmoothing(textureSmoothing);
    made->pivotX(entries->at(entries->length() - 2).number());
    made->pivotY(entries->at(entries->length() - 1).number());
    onCheckDataForFilterAndColor(made, data);
    name(*made, symbol);
    if (!entries->at(0).isNumber())
        made->metaData = entries->at(0);
    return made;
}

Ref<SwfImage> Swf::createS9Image(const Text& symbol, const Value& data)
{
    const Value grid = record("s9", symbol);
    const Ref<Texture> texture = textureOf(symbol);
    if (grid.isAbsent() || !texture)
        return nullptr;
    const auto side = [&](int index, const char* key) { return (grid.as<List>() ? grid[index] : grid[key]).number(); };
    const Ref<SwfImage> made = make<SwfImage>(texture);
    made->scale9Grid(Rectangle{ side(0, "x"), side(1, "y"), side(2, "w"), side(3, "h") });
    if (!data.isAbsent()) {
        made->width(data["w"].number());
        made->height(data["h"].number());
        onCheckDataForFilterAndColor(made, data);
    }
    name(*made, symbol);
    return made;
}

Ref<SwfTextfield> Swf::createTextField(const Text& symbol, const Value& data)
{
    const Ref<SwfTextfield> field = data.isAbsent()
        ? make<SwfTextfield>(2, 2)
        : make<SwfTextfield>(data["w"].integer(), data["h"].integer(), data["text"].text(), formatOf(data));
    onCheckDataForFilterAndColor(field, data);
    name(*field, symbol);
    return field;
}

Value Swf::createPools(const Value& counts)
{
    const Ref<Map> pools = ::record();
    if (const auto* all = counts.as<Map>())
        for (const auto& [link, kindAndCount] : *all) {
            const Text type = kindAndCount[0].text();
            const int count = std::min(kindAndCount[1].integer(), largestPool);
            const bool isWhole = type == "particle" || type == "text"; // Whole pools lack the open slot.
            const Ref<List> pool = list();
            for (int made = 0; made < (isWhole ? count : std::min(count, SwfMovieClip::CacheNumBegin)); ++made)
                pool->add(create(type, link.text()));
            if (!isWhole)
                pool->add(nullptr);
            pools->set(link, pool);
        }
    return pools;
}

Ref<SwfMovieClip> Swf::createClip(const Text& symbol, const Value& pools)
{
    const Value clip = record("mc", symbol);
    const Ref<SwfMovieClip> made
        = make<SwfMovieClip>(clip["frames"], clip["labels"], pools, Ref(this), clip["frameEvents"]);
    made->loop = static_cast<bool>(clip["loop"]);
    name(*made, symbol);
    return made;
}

Ref<SwfMovieClip> Swf::createMovieClip(const Text& symbol, const Value& data)
{
    const Value clip = record("mc", symbol);
    if (clip.isAbsent())
        return nullptr;
    const Ref<SwfMovieClip> made = createClip(symbol, createPools(clip["objCount"]));
    made->on缓存重复帧(clip["重复"]);
    onCheckDataForFilterAndColor(made, data);
    if (const Value meta = clip["meta"]; !meta.isAbsent())
        made->setMetaData(meta);
    return made;
}

Ref<SwfMovieClip> Swf::creat每帧清理MovieClip(const Text& symbol)
{
    return hasMovieClip(symbol) ? createClip(symbol, {}) : nullptr;
}

Ref<DisplayObject> Swf::creatParticle(const Text& symbol)
{
    const Value particle = record("particle", symbol);
    const Ref<Texture> texture = textureOf(particle["img"].text());
    if (particle.isAbsent() || !texture)
        return nullptr;
    const Ref<ParticleSystem> system = make<ParticleSystem>(particle["xml"].text(), texture);
    system->start();
    if (const Ref<GpuDisplay> display = Screen::current().gpu)
        display->clock->add(system);
    return system;
}

void Swf::onCheckDataForFilterAndColor(const Ref<DisplayObject>& display, const Value& data)
{
    if (data.isAbsent())
        return;
    const Value filter = data["filter"];
    if (!display->filter())
        display->filter(SwfFilter::createFilter(filter));
    else if (filter.isAbsent())
        display->filter(nullptr);
    SwfBlendMode::setBlendMode(*display, data["blend"]);
    if (const Value color = data["color"]; !color.isAbsent() && !dynamic_cast<TextField*>(display.get()))
        changeColorFil(display, color);
}

void Swf::changeColorFil(const Ref<DisplayObject>& target, const Value& color)
{
    if (!canShowColorFilter)
        return;
    Ref<List> matrix;
    if (color.as<List>()) {
        const auto offset = [&](int index) { return color[index].number() / color[index + 1].number(); };
        matrix = list({ 1, 0, 0, 0, offset(0), 0, 1, 0, 0, offset(2), 0, 0, 1, 0, offset(4), 0, 0, 0, 1,
            -color[1].number() * 255 });
    } else {
        const auto rgb = toUint32(color.number());
        const double r = (rgb >> 16 & 255) / 255.0, g = (rgb >> 8 & 255) / 255.0, b = (rgb & 255) / 255.0;
        matrix = list({ r, 0.6094, 0.082, 0, 0, 0.3086, g, 0.082, 0, 0, 0.3086, 0.6094, b, 0, 0, 0, 0, 0, 1, 0 });
    }
    if (const Ref<Filter> former = target->filter())
        former->dispose();
    const Ref<ColorMatrixFilter> filter = make<ColorMatrixFilter>(matrix);
    if (dynamic_cast<Image*>(target.get()))
        filter->cache();
    target->filter(filter);
}

void Swf::mergerSwfData(const Value& document)
{
    if (const auto* tables = document.as<Map>())
        for (const auto& [table, symbols] : *tables) {
            if (_swfDatas[table].isAbsent())
                _swfDatas.set(table, ::record());
            if (const auto* all = symbols.as<Map>())
                for (const auto& [symbol, content] : *all)
                    _swfDatas[table].set(symbol, content);
        }
}

void Swf::mergerSwfDataBytes(const Ref<Bytes>& bytes) { mergerSwfData(parseJson(withoutMark(inflate(bytes->data)))); }
