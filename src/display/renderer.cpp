/*
 * Brings textures to the GPU and turns a Painter's lists into GL calls. Both draw() methods lead
 * to drawAll(), which first holds the textures in use, then draws the layers into spare pictures
 * and last the front list into the target. drawList() does the drawing itself: it batches a list
 * and sets clip, mask, blend and texture for each call. Public methods ask isReady() before they
 * touch GL, since it also makes the pen that the rest uses unchecked.
 */
#include "display/renderer.h"

#include "device/device.h"
#include "display/gl/gl_pen.h"
#include "display/gl/gl_texture.h"

struct Renderer::Target {
    GlTexture* texture = nullptr; // Null: the device's framebuffer.
    bool clears = false;
    unsigned color = 0;
};

Renderer& Renderer::current()
{
    static Renderer& renderer = *new Renderer; // Never destroyed, as the context outlives all else.
    return renderer;
}

Renderer::Renderer() = default;
Renderer::~Renderer() = default;

// More than a question: it deletes discarded textures while the context is there, and makes the
// pen at first use and again after lose().
bool Renderer::isReady()
{
    if (!Device::exists() || !Device::current().hasGpu())
        return false;
    GlState::current().deleteDiscarded();
    if (!m_pen)
        m_pen = std::make_unique<GlPen>();
    return true;
}

static GlState::Target screen()
{
    const Device& device = Device::current();
    const auto [x, y, width, height] = device.drawingArea();
    return { device.framebuffer(), width, height, true, x, y };
}

int Renderer::largestTexture()
{
    return isReady() ? std::min(GlState::current().largestTexture(), Bitmap::largest) : Bitmap::largest;
}

std::string Renderer::driver() { return isReady() ? GlState::current().driver() : "no GPU"; }

// Textures

void Renderer::upload(TextureRoot& root, const Ref<Bitmap>& given)
{
    if (!isReady())
        return;
    // Each side is limited by itself: with a limit of 4096, 5000 by 1000 becomes 4096 by 1000. The
    // root keeps its own size, and places from 0 to 1 still fit.
    const int largest = GlState::current().largestTexture();
    const int width = std::min(root.m_width, largest), height = std::min(root.m_height, largest);
    const Ref<Bitmap> bitmap
        = given->width() == width && given->height() == height ? given : given->scaled(width, height);
    root.m_gpu = std::make_shared<GlTexture>(width, height, GlTexture::Content::Colors, root.m_hasMipmaps);
    root.m_gpu->upload(*bitmap);
}

// Makes sure that a root that is not disposed has its GPU texture, from the first source at hand:
// bitmap, compressed picture, packed picture, or else an empty texture. It may change the current
// draw target, so call it before choosing one.
void Renderer::hold(TextureRoot& root)
{
    if (root.m_isDisposed)
        return;
    if (root.m_isGlyphs) {
        // A new texture knows none of the glyphs, so all rows count as written.
        if (!root.m_gpu) {
            root.m_gpu = std::make_shared<GlTexture>(root.m_width, root.m_height, GlTexture::Content::Alphas);
            root.m_writtenStart = 0;
            root.m_writtenEnd = root.m_height;
        }
        if (const int rows = root.m_writtenEnd - root.m_writtenStart; rows > 0)
            root.m_gpu->uploadAlphas(
                root.m_writtenStart, rows, root.m_alphas.data() + std::size_t(root.m_writtenStart) * root.m_width);
        // An inverted range means nothing to upload: at height 256 the rows come to -256 until new
        // ones are written.
        root.m_writtenStart = root.m_height;
        root.m_writtenEnd = 0;
        return;
    }
    if (!root.m_gpu && root.m_bitmap)
        upload(root, root.m_bitmap);
    else if (!root.m_gpu && CompressedPicture::matches(root.m_packed))
        root.m_gpu = std::make_shared<GlTexture>(CompressedPicture::read(root.m_packed));
    else if (!root.m_gpu && !root.m_packed.empty())
        upload(root, Bitmap::decode(root.m_packed));
    else if (!root.m_gpu) {
        // GL leaves the content of a new texture undefined, hence the clearing.
        root.m_gpu = std::make_shared<GlTexture>(root.m_width, root.m_height);
        GlState::current().drawInto(root.m_gpu->target(false));
        GlState::current().clear(0, 0, 0, 0);
    }
    if (root.onRestore) { // An owner who restores the texture needs no copy here.
        root.m_bitmap = nullptr;
        root.m_packed = {};
    }
}

Renderer::Picture Renderer::spare(int width, int height)
{
    // A count of 1 means that the pool alone holds the picture. Layers and passes in progress keep
    // a reference to theirs, so a picture still being read is not handed out as a target.
    for (auto& [picture, isUsed] : m_spares)
        if (picture.use_count() == 1 && picture->width() == width && picture->height() == height) {
            isUsed = true;
            return picture;
        }
    return m_spares.emplace_back(Spare{ std::make_shared<GlTexture>(width, height), true }).picture;
}

// Pen, layers and spares belong to the lost context. isReady() and spare() make new ones when
// needed.
void Renderer::lose()
{
    GlState::current().lose();
    m_pen = nullptr;
    m_layers.clear();
    m_spares.clear();
    TextureRoot::restoreAll();
}

// Drawing

void Renderer::draw(Painter& painter, unsigned color)
{
    if (!isReady())
        return;
    // The counts start over with each drawing to the screen; drawings into textures add to them
    // until the next.
    m_figures = {};
    drawAll(painter, { .clears = true, .color = color });
    m_figures.textures = GlTexture::count();
    m_figures.textureBytes = GlTexture::bytes();
    // Also drops pictures that this drawing did not use. The flag is reset for the rest, so a
    // spare survives one drawing at a time.
    std::erase_if(m_spares, [](Spare& spare) { // A picture that others hold by now is one that a filter keeps.
        return spare.picture.use_count() > 1 || !std::exchange(spare.isUsed, false);
    });
}

void Renderer::draw(Painter& painter, const Ref<TextureRoot>& target, bool clears)
{
    if (!isReady() || target->isDisposed())
        return;
    hold(*target);
    // Keeps the texture alive while it is drawn into, whatever becomes of the root's own
    // reference.
    const Picture kept = target->m_gpu;
    drawAll(painter, { .texture = kept.get(), .clears = clears });
}

// Lights, which add their colour, do so on an opaque ground as well when drawn without alpha, and share calls with the
// rest.
static void drawLightsLikeTheRest(DrawList& list)
{
    constexpr std::uint32_t colorOnly = 0x00FFFFFF;
    const std::uint8_t normal = BlendMode::normal().equation(), add = BlendMode::named("add")->equation();
    for (Draw& draw : list.draws) {
        if (draw.key.target.blend != add)
            continue;
        draw.key.target.blend = normal;
        // Without indices a draw is four vertices in a row; with them, the indices count from
        // firstVertex. A colour of 0xFF402010 becomes 0x00402010: the ground stays whole and the
        // colour is added. Doing this twice to a shared vertex changes nothing.
        for (std::uint32_t corner = 0; corner < (draw.indexCount ? draw.indexCount : 4); ++corner) {
            const std::uint32_t place = draw.indexCount ? list.meshes[draw.firstIndex + corner] : corner;
            list.vertices[draw.firstVertex + place].color &= colorOnly;
        }
    }
}

void Renderer::drawAll(Painter& painter, const Target& target)
{
    // All before the first drawing, as hold() may upload or clear and so disturb the GL state.
    for (const Painter::Picture& picture : painter.m_pictures)
        if (picture.root)
            hold(*picture.root);
    // Slot 0 stays null, for the front list goes to the target itself. With four layers the loop
    // draws 3, 2, 1, so a layer must have a higher index than the one that shows it.
    m_layers.assign(painter.m_layerCount, nullptr);
    for (std::size_t layer = painter.m_layerCount; layer-- > 1;) // Inner layers go first: the outer ones show them.
        m_layers[layer] = drawLayer(painter, layer);
    // The screen is opaque. In a texture the missing alpha would change the result.
    if (!target.texture)
        drawLightsLikeTheRest(painter.m_layers.front()->list);
    drawList(painter, painter.m_layers.front()->list, target);
    // Releases the pictures; otherwise draw() would take them for ones kept elsewhere and throw
    // them out of the pool.
    m_layers.clear();
}

// Draws one layer into a spare picture and sends it through its filter passes. The result of the
// last pass, or the plain drawing without passes, stands for the layer.
Renderer::Picture Renderer::drawLayer(const Painter& painter, std::size_t index)
{
    const Painter::Layer& layer = *painter.m_layers[index];
    const Box& area = layer.list.area;
    // Rounded up and at least one pixel: 10.2 units at resolution 2 give 21 pixels.
    const auto sized = [](double size, double scale) { return std::max(1, static_cast<int>(std::ceil(size * scale))); };
    const Picture drawn
        = spare(sized(area.right - area.left, layer.resolution), sized(area.bottom - area.top, layer.resolution));
    drawList(painter, layer.list, { .texture = drawn.get(), .clears = true });

    GlState& state = GlState::current();
    std::vector<Picture> pictures{ drawn }; // What goes into each pass, and what comes out of the last.
    for (const Filter::Pass& pass : layer.passes) {
        const Picture result = spare(sized(drawn->width(), pass.scale), sized(drawn->height(), pass.scale));
        state.drawInto(result->target(false));
        // The list drawn before may have left a clip, a mask or a blend, and a pass has to replace
        // every pixel.
        state.cut(nullptr);
        state.mask(0, 0, 0);
        state.blend(BlendMode::named("none")->equation());
        state.useTexture(pictures.back()->id());
        // Counts back from the newest picture and stops at the unfiltered one. With three
        // pictures, 1 picks the second, while 5 is cut to 2 and picks the first.
        const auto original = std::min<std::size_t>(pass.original, pictures.size() - 1);
        state.useTexture(pictures[pictures.size() - 1 - original]->id(), true, 1);
        m_pen->filter(pass);
        ++m_figures.calls;
        pictures.push_back(result);
    }
    // This extra reference takes the picture out of the pool after the next drawing to the screen,
    // so it is not overwritten.
    if (layer.kept)
        layer.kept->m_gpu = pictures.back();
    return pictures.back();
}

void Renderer::drawList(const Painter& painter, const DrawList& list, const Target& target)
{
    m_batcher.batch(list);
    const auto usesMask = [](const Batcher::Call& call) { return call.key.target.tested || call.key.target.written; };
    // The target is asked for mask support only if a call tests or writes the mask.
    const GlState::Target into
        = target.texture ? target.texture->target(std::ranges::any_of(m_batcher.calls, usesMask)) : screen();
    GlState& state = GlState::current();
    state.drawInto(into);
    // Comes before the test for calls, as an empty list must still clear. Textures become
    // transparent, the screen opaque.
    if (target.clears) {
        const auto channel = [&](int shift) { return float(target.color >> shift & 0xFF) / 255; };
        state.clear(channel(16), channel(8), channel(0), target.texture ? 0 : 1);
    }
    if (m_batcher.calls.empty())
        return;
    m_figures.draws += static_cast<int>(list.draws.size());
    m_figures.calls += static_cast<int>(m_batcher.calls.size());

    m_pen->load(list.vertices, m_batcher.indices);
    m_pen->view(list.area);
    // Pixels for each unit of the list's area, needed for clips, which GL takes in pixels.
    const float scaleX = float(into.width) / (list.area.right - list.area.left),
                scaleY = float(into.height) / (list.area.bottom - list.area.top);
    for (const Batcher::Call& call : m_batcher.calls) {
        const auto& [source, how] = call.key;
        const Painter::Picture& picture = painter.m_pictures[source.picture];
        const GlTexture* texture = picture.layer ? m_layers[picture.layer].get()
            : picture.root                       ? picture.root->m_gpu.get()
                                                 : nullptr;
        // Index 0 means no picture, and the call draws plain colour. Reading a texture while
        // drawing into it is undefined in GL.
        if (source.picture && (!texture || texture == target.texture)) // The picture is gone, or is the target itself.
            continue;
        // Clip 0 stands for none. A left edge of 10 in an area that starts at 4, at scale 2,
        // becomes pixel 12.
        if (how.clip) {
            const Box& clip = list.clips[how.clip];
            const Box pixels{ std::round((clip.left - list.area.left) * scaleX),
                std::round((clip.top - list.area.top) * scaleY), std::round((clip.right - list.area.left) * scaleX),
                std::round((clip.bottom - list.area.top) * scaleY) };
            state.cut(&pixels);
        } else {
            state.cut(nullptr);
        }
        state.mask(how.tested, how.required, how.written);
        state.blend(how.written ? BlendMode::normal().equation() : how.blend);
        state.useTexture(texture ? texture->id() : 0, source.isSmooth);
        // The half puts the limit between two byte values: 128 gives 127.5 / 255, so alpha 128
        // reaches it and 127 does not, without depending on rounding.
        m_pen->draw(call.firstIndex, call.indexCount, source.threshold ? (float(source.threshold) - 0.5F) / 255 : 0);
    }
}

// Reading back

Ref<Bitmap> Renderer::picture() { return isReady() ? read(screen()) : nullptr; }

Ref<Bitmap> Renderer::picture(const Ref<TextureRoot>& root)
{
    if (!isReady() || root->isDisposed())
        return nullptr;
    // A root that has not been drawn yet gets its GPU texture here, so there is something to read.
    hold(*root);
    return read(root->m_gpu->target(false));
}
