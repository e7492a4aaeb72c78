/*
 * Renders display objects into a texture root through a Painter of its own, which works in pixels
 * of that root. construct() settles the scale and the root's size, on which draw() and clear()
 * then rely.
 */
#include "display/render_texture.h"

#include "device/device.h"
#include "display/renderer.h"
#include "display/stage.h"

REFLECT(RenderTexture, Texture, draw, clear, isLost);

void RenderTexture::construct(double width, double height, bool isPersistent, double scale)
{
    if (scale <= 0) {
        // Zero counts as not given too. Without a GPU display, a unit is one pixel.
        const Ref<GpuDisplay> display = Device::exists() ? Screen::current().gpu : nullptr;
        scale = display ? display->stage->toScreen().a : 1;
    }
    m_isPersistent = isPersistent;
    m_losses = TextureRoot::losses();
    // Lowers the scale until the longer side fits the largest bitmap; the 1.0 keeps sizes of zero
    // from dividing.
    m_scale = std::min(scale, Bitmap::largest / std::max({ width, height, 1.0 }));
    // Rounded up: 10.5 units at scale 1 take 11 pixels, and m_places covers 10.5 / 11 of them.
    const auto pixels = [&](double size) { return toInt32(std::ceil(size * m_scale)); };
    m_root = TextureRoot::empty(pixels(width), pixels(height));
    // The last pixel may reach beyond the edge.
    m_places = { width * m_scale / std::max(1, m_root->width()), 0, 0, height * m_scale / std::max(1, m_root->height()),
        0, 0 };
    place(width, height, { 0, 0, width, height });
}

void RenderTexture::draw(const Ref<DisplayObject>& node, const Value& matrix, double alpha)
{
    Painter painter({ 0, 0, double(m_root->width()), double(m_root->height()) });
    painter.state.matrix = { m_scale, 0, 0, m_scale, 0, 0 };
    painter.state.alpha = alpha;
    node->render(painter, matrix.isAbsent() ? node->matrix() : Matrix::fromValue(matrix));
    Renderer::current().draw(painter, m_root, !m_isPersistent);
}

void RenderTexture::clear(unsigned color, double alpha)
{
    Painter painter({ 0, 0, double(m_root->width()), double(m_root->height()) });
    painter.box({ 0, 0, double(m_root->width()), double(m_root->height()) }, { .color = color, .alpha = alpha });
    // Emptied first, so a half transparent colour replaces the old picture instead of lying over
    // it.
    Renderer::current().draw(painter, m_root, true);
}
