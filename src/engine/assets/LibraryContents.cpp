#include "engine/assets/LibraryContents.h"

#include "device/device.h"
#include "display/filter.h"
#include "display/particle/particle_definition.h"
#include "display/skeleton/skeleton_data.h"
#include "engine/assets/UNTexture.h"
#include "engine/assets/clip_frames.h"
#include "engine/base/Log.h"
#include "object/finally.h"
#include "shell/warn.h"

REFLECT(LibraryContents, Object);

Ref<Texture> textureOf(const Value& library, const Text& name)
{
    if (const Ref<Texture> part = library["ts"][name]["t"].as<Texture>())
        return part;
    if (const auto* pictures = library["imgArr"].as<List>())
        for (auto picture = pictures->items.rbegin(); picture != pictures->items.rend(); ++picture)
            if ((*picture)["name"] == name)
                return (*picture)["t"].as<Texture>();
    return nullptr;
}

void LibraryContents::construct(const Ref<Map>& library)
{
    m_library = library;
    if (const double scale = library->get("scale").number(); scale > 0 && std::isfinite(scale))
        m_scale = scale;
}

void LibraryContents::start(const Read& read, std::function<void()> onStep, std::function<void()> onDone)
{
    m_read = read;
    m_onStep = std::move(onStep);
    m_onDone = std::move(onDone);
    m_finished = 1; // The library's own file.
    m_steps = 1;
    if (const auto* pictures = m_library->get("imgArr").as<List>())
        for (const Value& picture : pictures->items)
            m_steps += picture["xmlStr"].isText() ? 1 : 2;
    if (const auto* skeletons = m_library->get("aliasObj").as<Map>())
        for (const auto& [name, skeleton] : *skeletons)
            if (const auto* pages = skeleton["p"].as<Map>())
                for (const auto& [page, source] : *pages)
                    m_steps += source.isText();
    next();
}

void LibraryContents::cancel()
{
    retire();
    m_read = nullptr;
    m_onStep = m_onDone = nullptr;
}

void LibraryContents::step()
{
    ++m_finished;
    Device::current().tell(m_onStep);
}

// What is refused at once asks for the next one at once. A library may have very many of that kind, so they are taken
// in a loop.
void LibraryContents::next()
{
    m_isNextDue = true;
    if (std::exchange(m_isTaking, true))
        return;
    const Ref<LibraryContents> kept = this;
    const Finally finish([this] { m_isTaking = false; });
    while (std::exchange(m_isNextDue, false) && !isRetired())
        takeNext();
}

// Pictures come first, since skeletons and particles take theirs from them.
void LibraryContents::takeNext()
{
    if (const auto* pictures = m_library->get("imgArr").as<List>())
        for (auto picture = pictures->items.rbegin(); picture != pictures->items.rend(); ++picture)
            if (!(*picture)["t"].as<Texture>())
                return nextPicture(*picture);
    if (const auto* skeletons = m_library->get("aliasObj").as<Map>())
        for (const auto& [name, skeleton] : *skeletons)
            if (nextPage(name.toText(), skeleton))
                return;
    finishSkeletons();
    finishParticles();
    const std::function<void()> done = m_onDone;
    cancel();
    Device::current().tell(done);
}

static void darken(const Texture& texture)
{
    const Ref<Bitmap> bitmap = texture.root()->bitmap();
    if (!bitmap) // A compressed one.
        return;
    const Ref<ColorMatrixFilter> filter = make<ColorMatrixFilter>();
    filter->adjustHue(95 / 180.0);
    filter->adjustSaturation(-0.1);
    filter->adjustContrast(-0.57);
    filter->adjustBrightness(-0.2);
    texture.root()->upload(filter->applied(bitmap));
}

void LibraryContents::dropPicture(const Value& picture, const Text& reason)
{
    warn({ m_library->get("fileName"), picture["name"], reason });
    m_library->get("imgArr").as<List>()->remove(picture);
    next();
}

void LibraryContents::nextPicture(const Value& picture)
{
    const Ref<LibraryContents> self = this;
    if (!picture.as<Map>())
        return dropPicture(picture, "is no picture");
    if (picture["xmlStr"].isText()) {
        picture.set("xml", picture["xmlStr"]);
        picture.as<Map>()->remove("xmlStr");
    }
    if (!picture["xml"].isText())
        return m_read(picture["name"].toText() + ".xml", [=](const Ref<Bytes>& text) {
            if (self->isRetired())
                return;
            if (!text)
                return self->dropPicture(picture, "has no description");
            picture.set("xml", text->text());
            self->step();
            self->next();
        });
    const Text description = picture["xml"].text();
    const auto finish = [=](const Ref<Texture>& texture) {
        if (self->isRetired())
            return texture ? texture->dispose() : void();
        if (!texture)
            return self->dropPicture(picture, "can't be read");
        if (self->isDark)
            darken(*texture);
        if (!self->m_library->get("ts").as<Map>())
            self->m_library->set("ts", record());
        UNTexture::unTexture(texture, description, self->m_library->get("ts").as<Map>(), self->m_scale);
        picture.set("t", texture);
        picture.as<Map>()->remove("xml");
        self->step();
        self->next();
    };
    try {
        const Text file = UNTexture::imagePath(description);
        if (const Ref<Bytes> own = picture["imgBa"].as<Bytes>()) {
            picture.as<Map>()->remove("imgBa");
            return unpack(own, finish);
        }
        readTexture(file, finish);
    } catch (const Error& error) {
        dropPicture(picture, error.what());
    }
}

// True while the skeleton waits for a page.
bool LibraryContents::nextPage(const Text& name, const Value& skeleton)
{
    const auto* pages = skeleton["p"].as<Map>();
    if (!pages)
        return false;
    for (const auto& [page, source] : *pages) {
        if (source.as<Texture>())
            continue;
        const auto finish = [=, page = page, source = source, self = Ref(this)](const Ref<Texture>& texture) {
            if (self->isRetired())
                return texture ? texture->dispose() : void();
            const double width = source["w"].number(), height = source["h"].number();
            const bool isCut
                = texture && width > 0 && height > 0 && width != texture->width() && height != texture->height();
            if (!texture) {
                warn({ self->m_library->get("fileName"), name, "lacks its picture", page });
                self->m_library->get("aliasObj").as<Map>()->remove(name);
            } else {
                skeleton["p"].set(page, isCut ? texture->part({ 0, 0, width, height }) : texture);
            }
        };
        const Text file = source.isText() ? source.text() : source["imgName"].text();
        if (const Ref<Texture> own = textureOf(m_library, file)) {
            finish(own);
            continue;
        }
        const auto goOn = [=, self = Ref(this)](const Ref<Texture>& texture) {
            finish(texture);
            self->step();
            self->next();
        };
        if (const Ref<Bytes> packed = source.as<Bytes>())
            unpack(packed, goOn);
        else
            readTexture(file, goOn);
        return true;
    }
    return false;
}

// Each skeleton is read once, for all the figures that will be made of it.
void LibraryContents::finishSkeletons()
{
    const Ref<Map> skeletons = m_library->get("aliasObj").as<Map>();
    if (!skeletons)
        return;
    for (const auto& [name, skeleton] : *skeletons) {
        if (!skeleton.as<Map>() || skeleton["skelAtlas"].as<SkeletonAtlas>())
            continue;
        try {
            countOf(skeleton["totalFrame"]);
            if (const auto* labels = skeleton["labels"].as<List>())
                for (const Value& label : labels->items)
                    countOf(label["end"]);
            const Ref<SkeletonAtlas> atlas = make<SkeletonAtlas>(skeleton["a"].text(), skeleton["p"]);
            skeleton.set("skelData", make<SkeletonData>(skeleton["j"], atlas));
            skeleton.set("skelAtlas", atlas);
            for (const char* done : { "a", "p", "j" })
                skeleton.as<Map>()->remove(done);
        } catch (const Error& error) {
            warn({ m_library->get("fileName"), name, error.what() });
            skeletons->remove(name);
        }
    }
}

void LibraryContents::finishParticles()
{
    const Ref<Map> particles = m_library->get("pObj").as<Map>();
    if (!particles)
        return;
    for (const auto& [name, particle] : *particles)
        try {
            if (particle["xml"].isText())
                particle.set("xml", ParticleDefinition::parse(particle["xml"].view()));
            if (const Ref<Bytes> picture = particle["ba"].as<Bytes>()) {
                particle.as<Map>()->remove("ba");
                particle.set("t", Texture::fromPicture(std::move(picture->data)));
            }
        } catch (const Error& error) {
            warn({ m_library->get("fileName"), name, error.what() });
            particles->remove(name);
        }
}

void LibraryContents::readTexture(const Text& file, const Done& done)
{
    m_read(file, [=, self = Ref(this)](const Ref<Bytes>& bytes) {
        if (self->isRetired())
            return;
        if (bytes)
            return self->unpack(bytes, done);
        const std::string_view name = file.view();
        if (name.find(".atf") != name.npos)
            return done(nullptr);
        const Text other = Text(name.substr(0, name.rfind('.'))) + ".atf";
        self->m_read(other, [=](const Ref<Bytes>& bytes) {
            if (!self->isRetired())
                bytes ? self->unpack(bytes, done) : done(nullptr);
        });
    });
}

void LibraryContents::unpack(const Ref<Bytes>& bytes, const Done& done)
{
    Texture::fromPictureLater(std::move(bytes->data),
        [=, scale = m_scale, start = Device::stopwatch()](const Ref<Texture>& texture, const std::string& error) {
            Log::debug("图片转换耗时:" + Value(std::round(Device::stopwatch() - start)).toText());
            if (!texture)
                warn({ error });
            done(texture ? Texture::of(texture->root(), scale) : nullptr);
        });
}
