#include "engine/movie/ExecQScript.h"

#include "display/stage.h"
#include "engine/assets/Log.h"
#include "engine/assets/QSetTimeout.h"
#include "engine/assets/Util.h"
#include "engine/movie/QMovieClip.h"
#include "object/random.h"
#include "object/statics.h"
#include "script/parser/Script.h"
#include "shell/Config.h"
#include "shell/warn.h"

REFLECT(ExecQScript, Object, gobj, exeScript, frameComplete, onUnderAttack, onShake, getCurrQScript, getRandom,
    getPoint, log, formatPower, readonly(powerScale), findDisplayByName, playSound, setTimeout, setInterval,
    clearTimeout, clearInterval, vobj);

static const Statics statics(Lifetime::Restart, ExecQScript::gobj, ExecQScript::execCatch);

static constexpr const char* className = "QscriptClass";

void ExecQScript::construct(const Ref<DisplayObject>& clip)
{
    m_clip = clip;
    if (!Script::vm)
        Script::init();
    if (!gobj)
        gobj = record();
    execCatch.push_back(this);
}

void ExecQScript::dispose()
{
    const Ref<ExecQScript> kept = this;
    for (const auto& [frame, script] : std::exchange(m_scripts, {}))
        run(script, "dispose");
    m_frameScripts.clear();
    m_clip = nullptr;
    std::erase(execCatch, this);
    retire();
}

Value ExecQScript::run(const Ref<DY>& script, const char* method, Arguments arguments)
{
    try {
        if (script && script->_rootnode()->hasMethod(method))
            return Value(script).call(method, arguments);
    } catch (const std::runtime_error& error) {
        warn({ "QScript", method, error.what() });
    }
    return {};
}

void ExecQScript::exeScript(const Text& text, int frame)
{
    const Ref<ExecQScript> kept = this;
    if (!m_scripts.contains(frame)) {
        try {
            Script::LoadFromString(Text("class ") + className + " { var qmc; var qobj; var exec; var gobj; function "
                + className + "(clip, own, runner, all) { qmc = clip; qobj = own; exec = runner; gobj = all; }\n" + text
                + "\n}");
            m_scripts[frame] = Script::New(className, { m_clip, vobj, Ref(this), gobj });
        } catch (const std::runtime_error& error) {
            warn({ "QScript", error.what() });
        }
        GenTree::Branch()->remove(className); // The next one has the same name.
        if (!m_scripts.contains(frame))
            return;
        const Ref<DY> script = m_scripts[frame];
        if (script->_rootnode()->hasMethod("onEnterFrame")) {
            m_clip->addEventListener(QMovieClip::EVENT_ENTER_FRAME, bind<&ExecQScript::onEnterFrame>(this));
            m_frameScripts.push_back(script);
            run(script, "onEnterFrame");
        }
        run(script, "onStart");
    }
    run(m_scripts[frame], "onFrame");
}

void ExecQScript::onEnterFrame()
{
    const std::vector<Ref<DY>> all = m_frameScripts;
    for (auto script = all.rbegin(); script != all.rend(); ++script)
        run(*script, "onEnterFrame");
}

void ExecQScript::frameComplete(int frame)
{
    if (const auto script = m_scripts.find(frame); script != m_scripts.end())
        run(script->second, "onFrameComplete");
}

bool ExecQScript::onUnderAttack(const Value& sprite, const Value& area, const Value& hitArea, const Value& effect)
{
    bool isHeard = false;
    const std::map<int, Ref<DY>> all = m_scripts;
    for (auto script = all.rbegin(); script != all.rend(); ++script)
        isHeard = run(script->second, "onUnderAttack", { sprite, area, hitArea, effect }) == true || isHeard;
    return isHeard;
}

Value ExecQScript::getCurrQScript() const
{
    const auto* clip = dynamic_cast<const QMovieClip*>(m_clip.get());
    const auto script = clip ? m_scripts.find(clip->currFrame) : m_scripts.end();
    return script != m_scripts.end() ? Value(script->second) : Value(nullptr);
}

void ExecQScript::onShake() { run(getCurrQScript().as<DY>(), "onShake"); }

double ExecQScript::getRandom(double n) const { return n == 0 ? Random::next() : std::floor(Random::next() * n); }
void ExecQScript::log(const Value& text, int kind) const { Log::debug(text.toText(), kind); }
double ExecQScript::powerScale() const { return Util::powerScale; }

Ref<DisplayObject> ExecQScript::findDisplayByName(const Text& name) const
{
    const Ref<Stage> stage = m_clip->stage();
    return Util::findDisplayByName(stage ? Ref<Container>(stage) : dynamic_cast<Container*>(m_clip.get()), name);
}

Ref<QSoundChannel> ExecQScript::playSound(const Text& name, const Text& library, int type, double position,
    double volume, const Text& group, const Function& finRet, const Ref<List>& finArgas, double startTime,
    double endTime, double eIn, double eOut) const
{
    return Util::playSound(
        name, library, type, position, volume, group, finRet, finArgas, startTime, endTime, eIn, eOut);
}

int ExecQScript::setTimeout(const Function& function, double delay, Arguments more) const
{
    return QSetTimeout::getInstance()->setTimeout(function, delay, more);
}

int ExecQScript::setInterval(const Function& function, double delay, Arguments more) const
{
    return QSetTimeout::getInstance()->setInterval(function, delay, more);
}

void ExecQScript::clearTimeout(const Value& id) const { QSetTimeout::getInstance()->clearTimeout(id); }
void ExecQScript::clearInterval(const Value& id) const { QSetTimeout::getInstance()->clearInterval(id); }
