#include "engine/sprites/SpriteFollowers.h"

#include "engine/base/QSetTimeout.h"
#include "engine/base/Util.h"
#include "engine/sprites/QGameSprite.h"
#include "engine/world/effects/TalkBubbleLogic.h"

SpriteFollowers::SpriteFollowers(QGameSprite& sprite) : m_sprite(sprite) { }
SpriteFollowers::~SpriteFollowers() = default;

void SpriteFollowers::talkBubble(
    const Text& text, double maxW, const Text& name, bool isKeep, int direction, double autoHide)
{
    if (!m_speech)
        m_speech = make<TalkBubbleLogic>(Ref(&m_sprite));
    const Ref<QSetTimeout> clock = QSetTimeout::getInstance();
    clock->clearTimeout(std::exchange(m_speechTimer, 0));
    if (autoHide > 0)
        m_speechTimer = clock->setTimeout(whileAlive(&m_sprite, [this] { hiddenBubble(); }), autoHide, {});
    m_speech->talkBubble(text, maxW, name ? name : talkObj["name"].text(), isKeep,
        direction == 0 ? -m_sprite.gameDirection() : direction, direction == 0);
}

void SpriteFollowers::hiddenBubble()
{
    QSetTimeout::getInstance()->clearTimeout(std::exchange(m_speechTimer, 0));
    if (m_speech)
        m_speech->hidden();
}

void SpriteFollowers::light()
{
    const Ref<QWorld> world = m_sprite.world();
    if (topLight || !world)
        return;
    const bool isOwn = !world->libObj["mcObjs"]["光"].isAbsent();
    topLight = make<QMovieClip>(isOwn ? world->libObj : Value("effect"), "光");
    static constexpr const char* mode = "oneMinusSourceColor_one";
    Util::addBlendMode(mode);
    topLight->blendMode(mode);
    if (topLight->height() > 0)
        topLight->scale(5 * m_sprite.height() / topLight->height());
    topLight->play();
    world->floorSp->addChild(topLight);
    moveFollowers();
}

// The clip may still fetch its frames, which say how high he is. A worker may send each of them by itself.
void SpriteFollowers::showMission()
{
    stopWaiting();
    if (m_sprite.isGetWorkering) {
        m_onFrames = whileAlive(&m_sprite, [this] { showMission(); });
        m_sprite.addEventListener(QMovieClip::EVENT_MC_FRAME_GET_WORKER_FIN, m_onFrames);
        return;
    }
    if (const Ref<QMovieClip> former = std::exchange(followTipD, nullptr))
        former->dispose();
    if (!m_sprite.missionObj()["name"].text().isEmpty())
        setFollowTipD(make<QMovieClip>("effect", "mission2"));
}

void SpriteFollowers::stopWaiting()
{
    m_sprite.removeEventListener(QMovieClip::EVENT_MC_FRAME_GET_WORKER_FIN, std::exchange(m_onFrames, nullptr));
}

void SpriteFollowers::setFollowTipD(const Ref<QMovieClip>& mark)
{
    followTipD = mark;
    orderMark();
}

void SpriteFollowers::orderMark()
{
    if (!followTipD)
        return;
    m_sprite.addChildAtEnd(followTipD);
    moveFollowers();
}

void SpriteFollowers::addAroundSound(const Value& told)
{
    if (const Value sources = told["arr"]; std::ranges::find(m_sounds, sources) == m_sounds.end())
        m_sounds.push_back(sources);
    moveFollowers();
}

void SpriteFollowers::moveFollowers()
{
    if (topLight) {
        topLight->x(m_sprite.x());
        topLight->y(m_sprite.superY() - std::trunc(m_sprite.height() / 2));
    }
    if (followTipD) {
        followTipD->x(m_sprite.x());
        followTipD->y(m_sprite.y() - m_sprite.height());
        followTipD->direction(-m_sprite.gameDirection());
    }
    const Ref<QWorld> world = m_sprite.world();
    if (m_sounds.empty() || !world)
        return;
    std::erase_if(m_sounds, [&](const Value& sources) {
        auto* all = sources.as<List>();
        return !all || std::ranges::none_of(all->items, [&](const Value& source) {
            return world->modifyAroundSoundObj(source);
        });
    });
}

void SpriteFollowers::forgetFollowers()
{
    stopWaiting();
    for (Ref<QMovieClip>* clip : { &topLight, &followTipD })
        if (const Ref<QMovieClip> former = std::exchange(*clip, nullptr))
            former->dispose();
    m_sounds.clear();
    QSetTimeout::getInstance()->clearTimeout(std::exchange(m_speechTimer, 0));
    if (const Ref<TalkBubbleLogic> speech = std::exchange(m_speech, nullptr))
        speech->dispose();
}
