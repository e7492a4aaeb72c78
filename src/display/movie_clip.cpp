#include "display/movie_clip.h"

REFLECT(MovieClip, Sprite, play, stop, gotoAndPlay, gotoAndStop, readonly(currentFrame), readonly(totalFrames),
    addFrameScript);

void MovieClip::play() { addEventListener(Event::ENTER_FRAME, bind<&MovieClip::onEnterFrame>(this)); }
void MovieClip::stop() { removeEventListener(Event::ENTER_FRAME, bind<&MovieClip::onEnterFrame>(this)); }

void MovieClip::gotoAndPlay(int frame)
{
    play();
    m_frame = std::clamp(frame, 1, totalFrames()) - 1;
    onEnterFrame();
}

void MovieClip::gotoAndStop(int frame)
{
    stop();
    m_frame = std::clamp(frame, 1, totalFrames()) - 1;
    onEnterFrame();
}

void MovieClip::addFrameScript(int frame, const Function& action)
{
    std::erase_if(m_actions, [&](const auto& old) { return old.first == frame; });
    if (action)
        m_actions.emplace_back(frame, action);
}

void MovieClip::onEnterFrame()
{
    const Ref<MovieClip> kept = this;
    m_frame = m_frame % totalFrames() + 1;
    showFrame(m_frame);
    const auto action = std::ranges::find(m_actions, m_frame, &std::pair<int, Function>::first);
    if (action != m_actions.end())
        Function(action->second)();
}

void MovieClip::showFrame(int frame)
{
    for (int index = 0; index < numChildren(); ++index)
        getChildAt(index)->visible(index == frame - 1);
}
