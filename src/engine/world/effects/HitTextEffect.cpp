/*
 * Shows numbers and words as pictures that rise and fade. Requests wait in a queue until the
 * library has loaded, and then each becomes a display of its own. Those displays never join the
 * stage: every frame they are moved and drawn anew into this one batch. It is on the stage and the
 * clock only while something floats.
 */
#include "engine/world/effects/HitTextEffect.h"

#include "display/stage.h"
#include "engine/assets/QAssetManager.h"
#include "engine/base/Util.h"
#include "object/statics.h"
#include "shell/Config.h"

REFLECT(HitTextEffect, MeshBatch, getInstance, showEffectText);

static Ref<HitTextEffect> common;
static const Statics statics(Lifetime::Restart, common);

Ref<HitTextEffect> HitTextEffect::getInstance()
{
    if (!common)
        common = make<HitTextEffect>();
    return common;
}

void HitTextEffect::construct(const Ref<Container>& root)
{
    // Held without a reference; with no root the batch goes to the stage.
    m_root = root.get();
    touchable(false);
    const Ref<QAssetManager> loader = QAssetManager::getInstance();
    loader->addLoad("effect.qmc", "other", bind<&HitTextEffect::onLibrary>(this), nullptr, nullptr, "/res", false, 1);
    loader->loadStart();
}

void HitTextEffect::dispose()
{
    if (Config::NowGpu)
        Config::NowGpu->clock->remove(this);
    m_floating.clear();
    m_waiting.clear();
    m_root = nullptr;
    MeshBatch::dispose();
    retire();
}

void HitTextEffect::onLibrary(const Value& library)
{
    // An empty record is not absent, so after a failed load requests are dropped in show() and no
    // longer queued.
    m_library = library.isAbsent() ? record() : library; // Without it nothing shows.
    for (const Request& request : std::exchange(m_waiting, {}))
        show(request);
}

void HitTextEffect::showEffectText(const Text& text, double x, double y, unsigned color, double scale)
{
    const Request request{ text, x, y, color, scale };
    if (m_library.isAbsent())
        m_waiting.push_back(request);
    else
        show(request);
}

// Pictures

Ref<Image> HitTextEffect::image(const Text& name, double height) const
{
    const Ref<Texture> texture = Util::getTextureByName(m_library, name);
    // The height is divided by below, so it may not be zero.
    if (!texture || !(texture->height() > 0))
        return nullptr;
    const Ref<Image> made = make<Image>(texture);
    // Scaled to the wanted height whatever the texture's: 40 from a texture 80 high is 0.5, times
    // powerScale.
    made->scale(height * Util::powerScale / texture->height());
    return made;
}

double HitTextEffect::addLetters(
    MeshBatch& batch, std::string_view text, const char* prefix, double height, unsigned color) const
{
    double x = 0;
    // The prefix and a character make the picture's name: "12" with "_" takes "_1" and "_2". One
    // without a picture leaves no gap.
    for (const char letter : text)
        if (const Ref<Image> one = image(prefix + std::string(1, letter), height)) {
            one->x(x);
            one->color(color);
            batch.addImage(one);
            x += 0.6 * one->width(); // They overlap.
        }
    // Where the next letter would begin, not the full width: two letters 50 wide stand at 0 and 30
    // and give 60.
    return x;
}

Ref<DisplayObject> HitTextEffect::combo(std::string_view text) const
{
    // For "12hit" this is 2. The min covers a text of digits alone, where nothing is found.
    const std::size_t end = std::min(text.find_first_not_of("0123456789"), text.size());
    const Ref<MeshBatch> batch = make<MeshBatch>();
    const double x = addLetters(*batch, text.substr(0, end), "h_", 80, 0xFFFFFF);
    if (const Ref<Image> word = image("hit", 40)) {
        // Measured before the word is added, so that the word stands on the digits' lower edge.
        const double bottom = batch->height();
        word->scaleX(2 * word->scaleX());
        word->x(x + 20 * Util::powerScale);
        word->y(bottom - word->height());
        batch->addImage(word);
    }
    return batch;
}

Ref<DisplayObject> HitTextEffect::picture(const Request& request) const
{
    const std::string_view text = request.text;
    if (text.empty())
        return nullptr;
    // Tried in this order: a number, a picture of the whole text, then digits with "hit". Colour
    // and scale count for numbers only.
    if (!std::isnan(Value(request.text).number())) {
        const Ref<MeshBatch> batch = make<MeshBatch>();
        addLetters(*batch, text, "_", 40, request.color);
        batch->scale(request.scale);
        return batch;
    }
    if (const Ref<Image> word = image(request.text, text == "levelup" ? 150 : 50))
        return word;
    const std::size_t hit = text.find("hit");
    return hit != text.npos && hit > 0 ? combo(text) : nullptr;
}

void HitTextEffect::show(const Request& request)
{
    const Ref<DisplayObject> display = picture(request);
    if (!display || !Config::NowGpu)
        return;
    const Rectangle box = display->getBounds(display.get());
    // The given point is to be the picture's middle; rounding down keeps the pivot on whole
    // pixels.
    display->pivotX(std::floor(box.width / 2));
    display->pivotY(std::floor(box.height / 2));
    display->x(request.x);
    display->y(request.y);
    display->alpha(0.99);
    m_floating.push_back({ display });
    // Having a parent means it is on the clock already.
    if (parent())
        return;
    if (m_root)
        m_root->addChild(this);
    else
        Config::NowGpu->stage->addChild(this);
    Config::NowGpu->clock->add(this);
}

void HitTextEffect::advanceTime(double)
{
    // At 5 a frame it rises for 40 frames and then fades where it is, from 0.99 in some 20 more.
    const double step = 5 * Util::powerScale, most = 200 * Util::powerScale;
    reset();
    std::erase_if(m_floating, [&](Floating& floating) {
        DisplayObject& display = *floating.display;
        floating.risen += step;
        if (floating.risen > most)
            display.alpha(display.alpha() - 0.05);
        else
            display.y(display.y() - step);
        return display.alpha() <= 0;
    });
    // Backwards, so that the oldest is added last and lies on top.
    for (auto floating = m_floating.rbegin(); floating != m_floating.rend(); ++floating)
        if (const Ref<Image> word = dynamic_cast<Image*>(floating->display.get()))
            addImage(word);
        else
            addBatch(dynamic_cast<MeshBatch*>(floating->display.get()));
    if (!m_floating.empty())
        return;
    // Both are left together, as show() tells by the parent whether to join the clock again.
    Config::NowGpu->clock->remove(this);
    removeFromParent();
}
