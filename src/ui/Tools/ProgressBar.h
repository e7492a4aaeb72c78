// Makes a bar of a picture that a screen holds: "进度条" in a sprite, or the object itself. It starts empty.
//
//     hp = make<ProgressBar>();
//     hp->initScaling(view->getChildByName("_血条"));
//     hp->ratio(0.4);

#pragma once

#include "display/container.h"

#include <functional>

class ProgressBar final : public Sprite {
public:
    void initScaling(const Ref<DisplayObject>& target); // The bar grows to the right.
    void initScalingY(const Ref<DisplayObject>& target); // The bar grows downwards.
    void initQuadSection(const Value& target); // Grows round like a pie. A texture becomes a picture in this sprite.
    void initMaskImage(const Ref<DisplayObject>& target); // The bar is uncovered from its left edge.
    void initMaskSprite(const Ref<Container>& target); // The bar slides in from the left, in its own outline.
    void destroyF() { dispose(); } // Removes the picture, too.
    void dispose() override;

    double ratio() const { return m_ratio; } // 0 to 1
    void ratio(double);
    using Sprite::visible;
    void visible(bool) override; // Shows or hides the picture, too.

    Ref<DisplayObject> progressBar; // The object that changes.
    bool isDestroy = false;

private:
    void start(const Ref<DisplayObject>& bar, std::function<void(double)> show);
    Ref<DisplayObject> wrapUnderCopy(const Ref<DisplayObject>& picture);

    Ref<Sprite> beMasked;
    std::function<void(double)> m_show;
    double m_ratio = 0;
};

template <>
Class& classOf<ProgressBar>();
