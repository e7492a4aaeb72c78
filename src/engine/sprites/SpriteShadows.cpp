#include "engine/sprites/SpriteShadows.h"

#include "display/stage.h"
#include "display/tween.h"
#include "engine/base/QSetTimeout.h"
#include "engine/base/Util.h"
#include "engine/sprites/QGameSprite.h"
#include "engine/sprites/ShadowLogic.h"
#include "engine/world/effects/Ghost.h"
#include "shell/Config.h"

SpriteShadows::SpriteShadows(QGameSprite& sprite) : m_sprite(sprite) { }
SpriteShadows::~SpriteShadows() = default;

// On the floor

void SpriteShadows::shadowType(int type)
{
    if (std::exchange(m_type, type) == type)
        return;
    if (const Ref<QImage> former = std::exchange(shadowImg, nullptr))
        former->removeFromParent(true);
    makeShadow();
}

Value SpriteShadows::getShadowObj()
{
    if (!m_size)
        m_size = record({ { "w", m_sprite.width() } });
    return m_size;
}

void SpriteShadows::takeShadowWidth(const Value& area)
{
    const double width = area["w"].number() * m_sprite.realScale() * (area["ss"].isAbsent() ? 1 : area["ss"].number());
    if (m_size && m_size->get("w") == width)
        return;
    m_size = record({ { "w", width } });
    if (!shadowImg || m_type != 0)
        return;
    shadowImg->width(width * shadowWScale);
    shadowImg->scaleY(shadowImgY = std::abs(shadowImg->scaleX()));
    if (m_sprite.world())
        m_sprite.world()->flushShadows(10);
}

void SpriteShadows::makeShadow()
{
    if (m_sprite.isDispose || !m_sprite.visible())
        return;
    if (shadowImg)
        return moveShadow();
    const Ref<QWorld> world = m_sprite.world();
    if (!world || m_type == -1 || (m_type != 1 && (!world->shadowT || !(m_sprite.width() > 0))))
        return;
    if (m_type == 1) {
        const FrameSnapshots::Snapshot* shown = snapshot();
        if (!shown)
            return;
        shadowImg = make<QImage>(shown->texture);
        shapeSilhouette();
    } else {
        shadowImg = make<QImage>(world->shadowT);
        const Rectangle box = shadowImg->box();
        shadowImg->pivotX(std::trunc(box.width / 2));
        shadowImg->pivotY(std::trunc(box.height / 2));
        shadowImg->width(getShadowObj()["w"].number() * shadowWScale);
        shadowImg->scaleY(shadowImgY = std::abs(shadowImg->scaleX()));
    }
    shadowImg->touchable(false);
    world->shadowSp->addChild(shadowImg);
    moveShadow();
}

// Black, upside down and a fifth as high as he is.
void SpriteShadows::shapeSilhouette()
{
    const FrameSnapshots::Snapshot* shown = snapshot();
    shadowImg->texture(shown->texture);
    shadowImg->readjustSize();
    shadowImg->color(0);
    shadowImg->alpha(0.4);
    shadowImg->pivotX((m_sprite.pivotX() - shown->place.x) * shown->scale);
    shadowImg->pivotY((m_sprite.pivotY() - shown->place.y) * shown->scale);
    shadowImg->scaleX(m_sprite.scaleX() / shown->scale);
    shadowImg->scaleY(shadowImgY = -m_sprite.scaleY() * 0.2 / shown->scale);
}

void SpriteShadows::showFrameInShadow()
{
    if (m_type != 1 || !shadowImg || !m_sprite.visible() || !snapshot())
        return;
    shapeSilhouette();
    moveShadow();
}

void SpriteShadows::moveShadow()
{
    if (!shadowImg)
        return;
    shadowImg->x(m_sprite.x());
    shadowImg->y(m_sprite.y()); // On the floor, also while he jumps.
    const Ref<QWorld> world = m_sprite.world();
    if (!world || (m_type != 1 && !world->shadowT2))
        return;
    if (!m_lights)
        m_lights = make<ShadowLogic>(Ref(&m_sprite));
    m_lights->flushShadowPosition();
}

void SpriteShadows::showShadow(bool isVisible)
{
    if (m_lights)
        m_lights->visible(isVisible);
}

void SpriteShadows::fadeShadow()
{
    if (!shadowImg || !Config::NowGpu)
        return;
    const Ref<Tween> fade = make<Tween>(shadowImg, 1);
    fade->fadeTo(0);
    Config::NowGpu->clock->add(fade);
}

void SpriteShadows::forgetShadows()
{
    ghostStop();
    if (const Ref<ShadowLogic> lights = std::exchange(m_lights, nullptr))
        lights->dispose();
    if (const Ref<QImage> image = std::exchange(shadowImg, nullptr))
        image->removeFromParent(true);
    m_frames = nullptr;
}

// Frames

const FrameSnapshots::Snapshot* SpriteShadows::snapshot()
{
    if (m_sprite.mcObj.isAbsent() || !(m_sprite.height() > 0))
        return nullptr;
    if (!m_frames || !m_frames->isOf(m_sprite.mcObj))
        m_frames = FrameSnapshots::of(m_sprite.mcObj);
    return m_frames->take(m_sprite, std::min(150 * Util::powerScale / m_sprite.height(), 1.0));
}

void SpriteShadows::ghostStart()
{
    if (m_ghostTimer == 0)
        m_ghostTimer
            = QSetTimeout::getInstance()->setInterval(whileAlive(&m_sprite, [this] { leaveGhost(); }), 100, {});
}

void SpriteShadows::ghostStop() { QSetTimeout::getInstance()->clearInterval(std::exchange(m_ghostTimer, 0)); }

void SpriteShadows::leaveGhost()
{
    const Ref<Container> outer = m_sprite.parent();
    const FrameSnapshots::Snapshot* shown = outer ? snapshot() : nullptr;
    if (!shown)
        return;
    const Ref<Ghost> ghost = make<Ghost>(shown->texture, Ref(&m_sprite));
    ghost->blendMode("add");
    ghost->alpha(0.5); // Where several lie over each other, one must still see who it was.
    if (shown->image) {
        ghost->transformationMatrix(m_sprite.matrix() * shown->image->matrix());
    } else {
        ghost->pivotX((m_sprite.pivotX() - shown->place.x) * shown->scale);
        ghost->pivotY((m_sprite.pivotY() - shown->place.y) * shown->scale);
        ghost->scaleX(m_sprite.scaleX() / shown->scale);
        ghost->scaleY(m_sprite.scaleY() / shown->scale);
        ghost->rotation(m_sprite.rotation());
        ghost->x(m_sprite.x());
        ghost->y(m_sprite.superY());
    }
    outer->addChildAt(ghost, outer->getChildIndex(&m_sprite));
}
