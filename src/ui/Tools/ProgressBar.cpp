#include "ui/Tools/ProgressBar.h"

#include "display/pie.h"
#include "display/quad.h"
#include "shell/warn.h"
#include "ui/Tools/Tool_ImgUtils.h"
#include "ui/Tools/Tool_SpriteUtils.h"

REFLECT(ProgressBar, Sprite, initScaling, initScalingY, initQuadSection, initMaskImage, initMaskSprite, ratio,
    progressBar, isDestroy);

namespace {

Ref<DisplayObject> barIn(const Ref<DisplayObject>& target)
{
    const auto* sprite = dynamic_cast<const Container*>(target.get());
    const Ref<DisplayObject> bar = sprite ? sprite->getChildByName("进度条") : nullptr;
    return bar ? bar : target;
}

Ref<Image> imageIn(const Ref<DisplayObject>& target) { return dynamic_cast<Image*>(barIn(target).get()); }

// Shows a bar only where the picture itself is.
void cutByPixels(const Ref<DisplayObject>& mask)
{
    if (auto* image = dynamic_cast<Image*>(mask.get()))
        image->maskThreshold = 0.5;
    if (const auto* container = dynamic_cast<const Container*>(mask.get()))
        for (const Ref<DisplayObject>& child : container->children())
            cutByPixels(child);
}

} // namespace

void ProgressBar::start(const Ref<DisplayObject>& bar, std::function<void(double)> show)
{
    progressBar = bar;
    m_show = std::move(show);
    ratio(0);
}

void ProgressBar::ratio(double value)
{
    if (!m_show)
        return;
    m_ratio = value > 0 ? std::min(value, 1.0) : 0; // NaN, as of 0 / 0, becomes 0.
    m_show(m_ratio);
}

void ProgressBar::visible(bool isVisible)
{
    Sprite::visible(isVisible);
    if (progressBar)
        progressBar->visible(isVisible);
}

void ProgressBar::dispose()
{
    if (std::exchange(isDestroy, true))
        return;
    const Ref<ProgressBar> kept = this;
    m_show = nullptr;
    for (const Ref<DisplayObject>& owned : { std::exchange(progressBar, nullptr), Ref<DisplayObject>(beMasked) })
        if (owned)
            owned->removeFromParent(true);
    beMasked = nullptr;
    Sprite::dispose();
    retire();
}

void ProgressBar::initScaling(const Ref<DisplayObject>& target)
{
    if (!target)
        return warn({ "ProgressBar:initScaling参数错误" });
    const Ref<DisplayObject> bar = barIn(target);
    start(bar, [bar, full = bar->width()](double ratio) { bar->width(full * ratio); });
}

void ProgressBar::initScalingY(const Ref<DisplayObject>& target)
{
    if (!target)
        return warn({ "ProgressBar:initScaling参数错误" });
    const Ref<DisplayObject> bar = barIn(target);
    start(bar, [bar, full = bar->height()](double ratio) { bar->height(full * ratio); });
}

void ProgressBar::initQuadSection(const Value& target)
{
    const Ref<DisplayObject> object = dynamic_cast<DisplayObject*>(target.object());
    const Ref<Image> image = imageIn(object);
    const Ref<Texture> texture = image ? image->texture() : Ref<Texture>(target.as<Texture>());
    if (!texture)
        return warn({ "ProgressBar:initQuadSection参数错误" });
    const Ref<Pie> pie = make<Pie>(texture->width(), texture->height());
    pie->texture(texture);
    if (image && image != object) {
        image->parent()->addChildAt(pie, image->parent()->getChildIndex(image) + 1);
    } else {
        if (image)
            Tool_SpriteUtils::onAddchild_ChangeParent(this, image);
        addChild(pie);
    }
    if (image) {
        pie->transformationMatrix(image->transformationMatrix());
        image->removeFromParent(true);
    }
    start(pie, [pie](double ratio) { pie->ratio(ratio); });
}

// A sprite takes the picture's place and holds it, and shows only what lies on the copy.
Ref<DisplayObject> ProgressBar::wrapUnderCopy(const Ref<DisplayObject>& picture)
{
    beMasked = make<Sprite>();
    Tool_SpriteUtils::onAddchild_ChangeParent(beMasked, picture);
    auto* image = dynamic_cast<Image*>(picture.get());
    const Ref<DisplayObject> copy = image
        ? Ref<DisplayObject>(Tool_ImgUtils::cloneImage(image))
        : Ref<DisplayObject>(Tool_SpriteUtils::cloneSprite(dynamic_cast<Container*>(picture.get())));
    cutByPixels(copy);
    beMasked->mask(copy);
    return copy;
}

void ProgressBar::initMaskImage(const Ref<DisplayObject>& target)
{
    auto* image = dynamic_cast<Image*>(target.get());
    auto* sprite = dynamic_cast<Container*>(target.get());
    if (!image && !sprite)
        return warn({ "ProgressBar:initMaskNoBar参数错误" });
    const double full = target->width();
    const Ref<DisplayObject> mask = wrapUnderCopy(target);
    start(mask, [mask, full](double ratio) { mask->x(full * ratio - full); });
}

void ProgressBar::initMaskSprite(const Ref<Container>& target)
{
    const Ref<Image> bar = target ? dynamic_cast<Image*>(target->getChildByName("进度条").get()) : nullptr;
    if (!bar)
        return warn({ "ProgressBar:initMaskHasBar参数错误" });
    wrapUnderCopy(bar);
    start(bar, [bar, full = bar->width()](double ratio) { bar->x(full * ratio - full); });
}
