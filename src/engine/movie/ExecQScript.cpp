/*
 * Compiles the script texts of a clip's frames into objects, keeps one for each frame, and calls
 * their methods by name when the clip reports something. The first showing of a frame leads from
 * exeScript through start to the new object, and later showings reuse it as long as the text is
 * the same. Calls into a script go through one function that ignores missing methods and turns
 * errors into warnings. The rest is what scripts call in return, much of it passed on to the
 * running world if there is one. An instance registers itself in a shared list when constructed
 * and must be disposed of to leave it.
 */
#include "engine/movie/ExecQScript.h"

#include "display/stage.h"
#include "engine/base/Log.h"
#include "engine/base/QSetTimeout.h"
#include "engine/base/Util.h"
#include "engine/base/running_world.h"
#include "engine/movie/QMovieClip.h"
#include "object/random.h"
#include "object/statics.h"
#include "script/parser/Script.h"
#include "shell/Config.h"
#include "shell/warn.h"

REFLECT(ExecQScript, Object, gobj, exeScript, frameComplete, onUnderAttack, onShake, getCurrQScript, getRandom,
    getPoint, log, findDisplayByName, apartLogic, playSound, setTimeout, setInterval, clearTimeout, clearInterval,
    getWorld, checkWorldBorder, formatPower, readonly(powerScale), getWorldAreaById, removeWorldArea, removeArea,
    setWorldAreaDisable, setLightShadowVisible, setAroundSoundDisable, playFloorSound, execCatch, vobj);

static const Statics statics(Lifetime::Restart, ExecQScript::gobj, ExecQScript::execCatch);

static constexpr const char* className = "QscriptClass";

void ExecQScript::construct(const Ref<DisplayObject>& clip)
{
    // The script machine and the shared objects are made by the first instance that needs them,
    // and later ones find them ready.
    m_clip = clip;
    if (!Script::vm)
        Script::init();
    if (!gobj)
        gobj = record();
    if (!execCatch)
        execCatch = list();
    execCatch->add(Ref(this));
}

void ExecQScript::dispose()
{
    // The list of living instances may hold the last reference, so this one keeps the object alive
    // until the end of the method.
    const Ref<ExecQScript> kept = this;
    // The scripts are taken out first, so a script that calls back during its dispose finds none
    // left to run. The clip is let go only afterwards, because the scripts may still use it
    // through `exec`.
    for (const FrameScript& script : std::exchange(m_scripts, {}))
        run(script.object, "dispose");
    m_clip = nullptr;
    execCatch->remove(Ref(this));
    retire();
}

Value ExecQScript::run(const Ref<DY>& script, const char* method, Arguments arguments)
{
    // A null script or a missing method gives an absent value, so callers need not check for
    // either. Only std::runtime_error and what derives from it is caught.
    try {
        if (script && script->_rootnode()->hasMethod(method))
            return Value(script).call(method, arguments);
    } catch (const std::runtime_error& error) {
        warn({ "QScript", method, error.what() });
    }
    return {};
}

Ref<DY> ExecQScript::scriptOf(int frame) const
{
    const auto found = std::ranges::find(m_scripts, frame, &FrameScript::frame);
    return found != m_scripts.end() ? found->object : nullptr;
}

void ExecQScript::exeScript(const Text& text, int frame)
{
    const Ref<ExecQScript> kept = this;
    // If frame 5 holds text A, a call with A only runs onFrame. A call with B disposes of A's
    // object, makes B's, and runs its onStart and then onFrame.
    const auto former = std::ranges::find(m_scripts, frame, &FrameScript::frame);
    if (former != m_scripts.end() && former->text != text) { // The clip plays something else by now.
        // The entry dies with the erase, so the object is held here for its last call.
        const Ref<DY> object = former->object;
        m_scripts.erase(former);
        run(object, "dispose");
    }
    if (!scriptOf(frame))
        start(text, frame);
    // The script is looked up anew, because start may have failed. Then there is none, nothing
    // runs, and the next showing tries the text again.
    run(scriptOf(frame), "onFrame");
}

void ExecQScript::start(const Text& text, int frame)
{
    Ref<DY> script;
    try {
        // The text becomes the body of a class whose constructor fills the four variables. The
        // line break before the closing brace keeps a line comment at the end of the text from
        // swallowing it.
        Script::LoadFromString(Text("class ") + className + " { var qmc; var qobj; var exec; var gobj; function "
            + className + "(clip, own, runner, all) { qmc = clip; qobj = own; exec = runner; gobj = all; }\n" + text
            + "\n}");
        // The order must match the constructor's parameters: clip, own, runner, all.
        script = Script::New(className, { m_clip, vobj, Ref(this), gobj });
    } catch (const std::runtime_error& error) {
        warn({ "QScript", error.what() });
    }
    // This stands after the try block, so the name is freed even if the text failed. The object
    // still reaches its class through _rootnode.
    GenTree::Branch()->remove(className); // The next one has the same name.
    if (!script)
        return;
    // The entry is made before any method runs, so a script that asks for the current one can
    // already find itself.
    m_scripts.push_back({ frame, text, script });
    if (script->_rootnode()->hasMethod("onEnterFrame")) {
        m_clip->addEventListener(QMovieClip::EVENT_ENTER_FRAME, bind<&ExecQScript::onEnterFrame>(this));
        // The first onEnterFrame runs at once, before onStart, and does not wait for the clip's
        // next event.
        run(script, "onEnterFrame");
    }
    run(script, "onStart");
}

void ExecQScript::onEnterFrame()
{
    // A script may change frames and with them m_scripts, so the loop runs over a copy, which also
    // keeps the objects alive. The newest script comes first.
    const std::vector<FrameScript> all = m_scripts;
    for (auto script = all.rbegin(); script != all.rend(); ++script)
        run(script->object, "onEnterFrame");
}

void ExecQScript::frameComplete(int frame) { run(scriptOf(frame), "onFrameComplete"); }

bool ExecQScript::onUnderAttack(const Value& sprite, const Value& area, const Value& hitArea, const Value& effect)
{
    bool isHeard = false;
    const std::vector<FrameScript> all = m_scripts;
    // The call stands left of the `||`, so every script is asked even when one has already
    // answered true. Only an answer equal to true counts; a script without the method changes
    // nothing.
    for (auto script = all.rbegin(); script != all.rend(); ++script)
        isHeard = run(script->object, "onUnderAttack", { sprite, area, hitArea, effect }) == true || isHeard;
    return isHeard;
}

Value ExecQScript::getCurrQScript() const
{
    // A clip that is no QMovieClip has no current frame here, so the answer is null, and onShake
    // then does nothing.
    const auto* clip = dynamic_cast<const QMovieClip*>(m_clip.get());
    const Ref<DY> script = clip ? scriptOf(clip->currFrame) : nullptr;
    return script ? Value(script) : Value(nullptr);
}

void ExecQScript::onShake() { run(getCurrQScript().as<DY>(), "onShake"); }

// Functions for the scripts

double ExecQScript::getRandom(double n) const { return n == 0 ? Random::next() : std::trunc(Random::next() * n); }
void ExecQScript::log(const Value& text, int kind) const { Log::debug(text.toText(), kind); }

void ExecQScript::apartLogic(const Ref<QMovieClip>& clip, double xp, double yp) const
{
    // The class is found by its name at run time, so this code does not depend on its header.
    Value(Class::named("ApartLogic")->create({ clip, xp, yp })).call("start", {});
}

Ref<DisplayObject> ExecQScript::findDisplayByName(const Text& name) const
{
    // In a world, names that begin with "擦除光_" are first sought among its lights, from the last to
    // the first; if none fits, the search goes on through the world's children. Without a world it
    // starts at the stage, or at the clip itself while that is on no stage.
    if (const Value world = runningWorld; !world.isAbsent()) {
        if (const auto* lights = world["lightV"].as<List>(); lights && name.startsWith("擦除光_"))
            for (auto light = lights->items.rbegin(); light != lights->items.rend(); ++light)
                if (auto* display = (*light)["d"].as<DisplayObject>(); display && display->name == name)
                    return display;
        return Util::findDisplayByName(world.as<Container>(), name);
    }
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
    // The number returned is the one that clearTimeout takes.
    return QSetTimeout::getInstance()->setTimeout(function, delay, more);
}

int ExecQScript::setInterval(const Function& function, double delay, Arguments more) const
{
    return QSetTimeout::getInstance()->setInterval(function, delay, more);
}

void ExecQScript::clearTimeout(const Value& id) const { QSetTimeout::getInstance()->clearTimeout(id); }
void ExecQScript::clearInterval(const Value& id) const { QSetTimeout::getInstance()->clearInterval(id); }

// The world

Value ExecQScript::askWorld(const char* method, Arguments arguments)
{
    // Without a world the call is dropped and the answer is null, so plain commands can be passed
    // on unchecked.
    return runningWorld.isAbsent() ? Value(nullptr) : runningWorld.call(method, arguments);
}

void ExecQScript::checkWorldBorder() const { askWorld("checkWorldBorder"); }

double ExecQScript::formatPower(double n) const
{
    // The world has its own method for this; the fallback is a plain product, so 3 gives three
    // times Util::powerScale.
    return runningWorld.isAbsent() ? n * Util::powerScale : askWorld("formatPower", { n }).number();
}

double ExecQScript::powerScale() const
{
    return runningWorld.isAbsent() ? Util::powerScale : runningWorld["powerScale"].number();
}

Value ExecQScript::getWorld() const { return runningWorld; }
Value ExecQScript::getWorldAreaById(const Value& id) const { return askWorld("getAreaBorderObjectById", { id }); }
void ExecQScript::removeWorldArea(const Value& area) const { askWorld("removeArea", { area }); }
// Both names lead to the same method of the world.
void ExecQScript::removeArea(const Value& area) const { askWorld("removeArea", { area }); }
// The clip goes along as the second argument, after the type.
void ExecQScript::playFloorSound(const Value& type) const { askWorld("playFloorSound", { type, m_clip }); }

void ExecQScript::setLightShadowVisible(const Value& id, bool isVisible) const
{
    Util::setLightShadowVisible(id, isVisible);
}

void ExecQScript::setWorldAreaDisable(const Value& id, bool disable) const
{
    const Value area = getWorldAreaById(id);
    // An area that already has the wanted state is left alone, which saves the border check.
    // Otherwise the flag is set first, so that the check sees the new state.
    if (area.isAbsent() || static_cast<bool>(area["disable"]) == disable)
        return;
    area.set("disable", disable);
    checkWorldBorder();
}
