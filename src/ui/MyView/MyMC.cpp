#include "ui/MyView/MyMC.h"

#include "assets/atlas/SwfMovieClip.h"
#include "object/statics.h"
#include "shell/Config.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(MyMC, Sprite, onNewByMc, addF, removeF, pauseAllF, resumeAllF, play, stop, gotoAndPlay, gotoAndStop, pauseF,
    resumeF, enterPlayF, enterPrePlayF, gotoF, nextFrame, preFrame, isComplete, readonly(currentFrame),
    readonly(totalFrames), fps, loop, addEvent, MC, autoStopChild, frameFunction, compFun);

static std::vector<Ref<Object>> members;
static const Statics statics(Lifetime::Restart, members);

Ref<MyMC> MyMC::onNewByMc(const Ref<SwfSprite>& clip) { return clip ? make<MyMC>(clip) : nullptr; }

void MyMC::addF(const Ref<Object>& member)
{
    if (std::ranges::find(members, member) == members.end())
        members.push_back(member);
}

void MyMC::removeF(const Ref<Object>& member) { std::erase(members, member); }

static void tellAll(const char* method)
{
    const std::vector<Ref<Object>> all = members; // Players may leave meanwhile.
    for (const Ref<Object>& member : all)
        Value(member).call(method, {});
}

void MyMC::pauseAllF() { tellAll("pauseF"); }
void MyMC::resumeAllF() { tellAll("resumeF"); }

void MyMC::construct(const Ref<SwfSprite>& clip)
{
    m_frameTime = static_cast<int>(1000 / Config::playSpeedTrue);
    if (dynamic_cast<SwfMovieClip*>(clip.get()))
        m_fps = static_cast<int>(Config::playSpeedTrue);
    addF(this);
    if (!clip)
        return;
    m_clip = dynamic_cast<ISwfClip*>(clip.get());
    if (!m_clip)
        throw Error(clip->classLink.string() + " is no clip");
    MC = clip;
    addChild(clip);
    m_clip->stop(autoStopChild);
}

void MyMC::dispose()
{
    const Ref<MyMC> kept = this;
    removeF(this);
    frameFunction = compFun = nullptr;
    m_clip = nullptr;
    destroy(MC, m_frames);
    Sprite::dispose();
    retire();
}

void MyMC::loop(bool loops)
{
    m_loops = loops;
    if (m_clip && !dynamic_cast<SwfMovieClip*>(MC.get()))
        m_clip->loop = loops;
}

void MyMC::addEvent(const Value& callback) const
{
    if (m_clip)
        m_clip->hearEvents(callback);
}

void MyMC::step(double time, void (MyMC::*turn)())
{
    const Ref<MyMC> kept = this;
    m_time = time == 0 ? m_time + m_frameTime : time;
    const double duration = 1000.0 / m_fps;
    for (int due = static_cast<int>(m_time / duration); due > 0; --due) {
        (this->*turn)();
        m_time -= duration;
    }
}

void MyMC::enterPlayF(double time) { step(time, &MyMC::nextFrame); }
void MyMC::enterPrePlayF(double time) { step(time, &MyMC::preFrame); }

void MyMC::nextFrame()
{
    if (!isComplete())
        gotoF(currentFrame() + 1);
    else if (m_loops)
        gotoF(0);
}

void MyMC::preFrame()
{
    if (currentFrame() != 0)
        gotoF(currentFrame() - 1);
    else if (m_loops)
        gotoF(totalFrames() - 1);
}

void MyMC::gotoF(int frame)
{
    if (!m_clip)
        return;
    const int last = totalFrames() - 1;
    if (frame > last) {
        if (currentFrame() >= last)
            return;
        frame = last;
    }
    const Ref<MyMC> kept = this;
    m_clip->gotoAndStop(frame, autoStopChild);
    if (const Function function = frameFunction)
        function();
    if (const Function function = compFun; function && currentFrame() == last)
        function();
}

void MyMC::play()
{
    if (m_frames || isRetired())
        return;
    m_frames = make<MainManagerOne>();
    m_frames->addEnterFrameFun(bind<&MyMC::onFrame>(this));
}

void MyMC::onFrame()
{
    enterPlayF();
    if (!m_clip)
        destroy(m_frames);
    else if (!m_loops && isComplete())
        stop();
}

void MyMC::stop()
{
    destroy(m_frames);
    m_time = 0;
}

void MyMC::gotoAndPlay(int frame)
{
    m_time = 0;
    gotoF(frame);
    play();
}

void MyMC::gotoAndStop(int frame)
{
    gotoF(frame);
    stop();
}
