/*
 * Ties a bubble to somebody on a floor. talkBubble() hands the text over, show() is called back
 * when it is laid out and puts it into the world's top layer, flushPosition() places it and
 * hidden() fades it out. One bubble at a time is in `speaking` and gives way to the next text;
 * kept ones aren't, so they stay when others speak. `arr` lists both kinds, and leave() undoes the
 * ties to the lists and to the world.
 */
#include "engine/world/effects/TalkBubbleLogic.h"

#include "display/stage.h"
#include "display/tween.h"
#include "engine/base/Util.h"
#include "engine/world/QWorld.h"
#include "engine/world/WorldSprite.h"
#include "object/statics.h"
#include "shell/Config.h"

REFLECT(TalkBubbleLogic, Object, talkBubble, flushPosition, hidden, closeParent, hiddenAll, arr, tb);

static Ref<TalkBubbleLogic> speaking; // Null when nobody does, or only some who are kept.
Ref<List> TalkBubbleLogic::arr = list();
static const Statics statics(Lifetime::Restart, [] {
    speaking = nullptr;
    TalkBubbleLogic::arr = list();
});

void TalkBubbleLogic::construct(const Ref<DisplayObject>& speaker)
{
    m_speaker = speaker;
    m_place = dynamic_cast<InterfaceWorldFloorDisplay*>(speaker.get());
    if (!m_place)
        throw Error("Only who stands on a floor can speak");
    const auto* sprite = dynamic_cast<const WorldSprite*>(speaker.get());
    const double body = sprite ? sprite->getAreaHeight() : 0;
    m_height = body > 0 ? body : speaker->height();
    tb = make<TalkBubble>();
}

void TalkBubbleLogic::dispose()
{
    const Ref<TalkBubbleLogic> kept = this;
    leave();
    if (Config::NowGpu)
        Config::NowGpu->clock->removeTweens(tb);
    tb->dispose();
    m_speaker = nullptr;
    m_place = nullptr;
    retire();
}

void TalkBubbleLogic::closeParent()
{
    if (const Ref<TalkBubbleLogic> former = std::exchange(speaking, nullptr))
        former->hidden();
}

void TalkBubbleLogic::hiddenAll()
{
    // hidden() takes each one off `arr`, so the loop runs over the former list, which doesn't
    // change meanwhile.
    const Ref<List> all = std::exchange(arr, list());
    for (const Value& one : all->items)
        one.as<TalkBubbleLogic>()->hidden();
}

void TalkBubbleLogic::talkBubble(
    const Text& text, double maxW, const Text& name, bool isKeep, int direction, bool isAutoPosition)
{
    if (tb->isRetired()) // It went with the world in which he spoke last.
        tb = make<TalkBubble>();
    m_isAutoPosition = isAutoPosition;
    // This has to come first: if he himself spoke last, hidden() takes him off `arr` and drops a
    // waiting text, and the steps below set both anew.
    closeParent();
    if (!isKeep)
        speaking = this;
    if (arr->indexOf(Ref(this)) < 0)
        arr->add(Ref(this));
    tb->showText(text, maxW, name, direction, bind<&TalkBubbleLogic::show>(this), list({ isKeep }));
}

void TalkBubbleLogic::show(bool isKeep)
{
    const Ref<QWorld> world = m_place->world();
    if (!world)
        return;
    if (!isKeep && speaking != this) {
        closeParent();
        speaking = this;
    }
    world->getTopSp()->addChild(tb);
    tb->alpha(0);
    fade(1, 0);
    // Remembered, so that leave() takes the listeners off this same world, even if the speaker has
    // gone to another.
    m_world = world;
    world->addEventListener(QWorld::EVENT_DISPOSE, bind<&TalkBubbleLogic::hidden>(this));
    if (m_isAutoPosition)
        world->addEventListener(Event::ENTER_FRAME, bind<&TalkBubbleLogic::flushPosition>(this));
    // Comes after addChild(), as a bubble off the stage isn't placed. Without m_isAutoPosition no
    // frame listener does it later.
    flushPosition();
}

void TalkBubbleLogic::hidden()
{
    const Ref<TalkBubbleLogic> kept = this;
    tb->hidden();
    // Worked out before leave(), which forgets the world.
    const double sinks = m_world ? dynamic_cast<QWorld&>(*m_world).formatPower(50) : 0;
    leave();
    if (tb->parent())
        fade(0, sinks);
}

// Nobody has to know of him any more.
void TalkBubbleLogic::leave()
{
    if (speaking == this)
        speaking = nullptr;
    arr->remove(Ref(this));
    if (const Ref<Container> world = std::exchange(m_world, nullptr)) {
        world->removeEventListener(Event::ENTER_FRAME, bind<&TalkBubbleLogic::flushPosition>(this));
        world->removeEventListener(QWorld::EVENT_DISPOSE, bind<&TalkBubbleLogic::hidden>(this));
    }
}

void TalkBubbleLogic::fade(double alpha, double sinks)
{
    if (!Config::NowGpu)
        return;
    // An earlier fade would work against the new one.
    Config::NowGpu->clock->removeTweens(tb);
    const Ref<Tween> fading = make<Tween>(tb, 1, "easeOutBack");
    fading->fadeTo(alpha);
    if (sinks > 0) {
        fading->animate("y", tb->y() + sinks);
        // The bubble is only taken out of the world, not disposed of, so he can speak with it
        // again.
        fading->onComplete = whileAlive(tb.get(), [bubble = tb.get()] { bubble->removeFromParent(); });
    }
    Config::NowGpu->clock->add(fading);
}

// Place

Point TalkBubbleLogic::anchor() const
{
    const Point place{ m_speaker->x(), m_speaker->y() + m_place->jumpY() };
    const auto* sprite = dynamic_cast<const WorldSprite*>(m_speaker.get());
    if (!sprite)
        return place - Point{ 0, m_height };
    // With y 500, jumpY -100, icoY 0, a height of 120 and both scales 1, this gives 500 - 100 + 30
    // - 120 = 310.
    return place + Point{ 0, sprite->icoY + 30 * Util::powerScale - m_height * std::abs(sprite->scaleY()) };
}

// The bubble opens away from where he looks.
void TalkBubbleLogic::flushPosition()
{
    if (!tb->stage() || !m_speaker)
        return;
    const Point place = anchor();
    // Set anew each time, so the shifts of keepInView() don't add up.
    tb->x(place.x);
    tb->y(place.y);
    if (tb->direction() == m_place->gameDirection())
        tb->turnDirection();
    if (m_isAutoPosition && m_world)
        keepInView();
}

void TalkBubbleLogic::keepInView()
{
    const Ref<CameraLogic> camera = dynamic_cast<QWorld&>(*m_world).cl;
    const double left = camera->left(), right = camera->right(), x = tb->x(), width = tb->width();
    const double unit = Util::powerScale;
    const bool isToTheRight = tb->direction() > 0;
    double shift = 0;
    // The far end of the bubble is looked at first, then its tip, which keeps 50 units from the
    // left border or 80 from the right. With the right border at 1000, a tip at 900, a width of
    // 250 and a unit of 1, the shift is 1150 - 1000 - 20 = 130, and the tip goes to 770.
    if (!isToTheRight && x - width < left)
        shift = x - width - left + 20 * unit;
    else if (isToTheRight && x + width > right)
        shift = x + width - right - 20 * unit;
    else if (isToTheRight && x - 50 * unit < left)
        shift = x - 50 * unit - left;
    else if (!isToTheRight && x + 80 * unit > right)
        shift = x + 80 * unit - right;
    // Called with a shift of 0 as well, since it also points the tail at the speaker.
    tb->moveX(shift, m_speaker->x());
}
