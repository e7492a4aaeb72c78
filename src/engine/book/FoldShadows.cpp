#include "engine/book/FoldShadows.h"

#include "display/gradient.h"
#include "display/stage.h"
#include "display/tween.h"
#include "shell/Config.h"

REFLECT(FoldShadows, Sprite, fadeInShadow, fadeOutShadow);

static constexpr int lightWidth = 126, darkWidth = 100;
static constexpr int soft = 1; // The outermost pixels are clear, so that the edge at the fold has no steps.

void FoldShadows::construct(double w, double h)
{
    m_width = w;
    touchable(false); // They lie above the pages.
    const double length = 2 * std::hypot(w, h);
    shadowf_img = band({ { { 0, 0x00FFFFFF }, { 0.5, 0x1AFFFFFF }, { 0.7, 0x33FFFFFF } } }, lightWidth, length);
    shadowf_img.picture->pivotX(lightWidth - soft); // The one ends at the fold, where the other begins.
    shadowf_img.mask->size(w, h);
    shadowfr_img = band({ { { 0, 0x80000000 }, { 0.46, 0x33000000 }, { 1, 0x00000000 } } }, darkWidth, length);
    shadowfr_img.picture->pivotX(soft);
    constexpr double seam = 1; // Pages are drawn a little wider than they are laid.
    shadowfr_img.mask->size(2 * w + seam, h);
    shadowfr_img.mask->x(-w);
    visible(false);
}

FoldShadows::Band FoldShadows::band(const Gradient& gradient, int width, double length)
{
    const Ref<Bitmap> colors = make<Bitmap>(width, 1);
    for (int x = soft; x < width - soft; ++x)
        colors->pixel(x, 0, gradient.at((x + 0.5) / width));
    Band band{ .picture = make<Image>(Texture::fromBitmap(colors)), .mask = make<Quad>() };
    band.picture->pivotY(0.5);
    band.picture->scaleY(length);
    band.holder->addChild(band.picture);
    band.holder->mask(band.mask);
    addChild(band.holder);
    return band;
}

void FoldShadows::place(const Paper& paper)
{
    for (const Ref<Image>& picture : { shadowf_img.picture, shadowfr_img.picture }) {
        picture->x(paper.mask_x());
        picture->y(paper.mask_y());
        picture->rotation(paper.mask_rotation());
    }
    const Point corner = paper.lp->point();
    shadowf_img.mask->x(corner.x);
    shadowf_img.mask->y(corner.y);
    shadowf_img.mask->rotation(2 * paper.mask_rotation());
    shadowf_img.mask->pivotX(-paper.page()->x());
    shadowf_img.mask->pivotY(-paper.page()->y());
    shadowfr_img.picture->alpha(std::abs(paper.mask_x()) / m_width + 0.3); // Fainter near the binding.
}

void FoldShadows::fadeInShadow()
{
    Config::NowGpu->clock->removeTweens(this);
    alpha(1);
    visible(true);
}

void FoldShadows::fadeOutShadow(double seconds)
{
    Config::NowGpu->clock->removeTweens(this);
    const Ref<Tween> fading = make<Tween>(this, seconds, "easeOutSine");
    fading->fadeTo(0);
    fading->onComplete = [this] { visible(false); };
    Config::NowGpu->clock->add(fading);
}

void FoldShadows::dispose()
{
    if (Config::NowGpu)
        Config::NowGpu->clock->removeTweens(this);
    Sprite::dispose();
}
