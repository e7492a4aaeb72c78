// Runs the scripts that lie on the frames of a clip. Each text is the inside of a class, of which one object is made
// when its frame is first shown. It may have the methods onStart, onFrame, onEnterFrame, onFrameComplete,
// onUnderAttack, onShake and dispose, and knows `qmc` (the clip), `qobj` (for all scripts of the clip), `gobj` (for
// all) and `exec`.

#pragma once

#include "display/display_object.h"
#include "engine/assets/PlaySound.h"
#include "script/parser/DY.h"

#include <map>

class ExecQScript final : public Object {
public:
    static inline Ref<Map> gobj;
    static inline std::vector<Ref<ExecQScript>> execCatch; // All that are alive.

    void construct(const Ref<DisplayObject>& clip);
    void dispose();

    // An error in a script becomes a warning; the clip goes on.
    void exeScript(const Text& script, int frame);
    void frameComplete(int frame);
    bool onUnderAttack(const Value& sprite, const Value& area, const Value& hitArea, const Value& effect);
    void onShake();
    Value getCurrQScript() const; // That of the frame that the clip shows.

    // For the scripts:
    double getRandom(double n = 0) const; // 0 to 1, or a whole number below n.
    Point getPoint(double x, double y) const { return { x, y }; }
    void log(const Value& text, int kind = 0) const;
    double formatPower(double n) const { return n * powerScale(); }
    double powerScale() const;
    Ref<DisplayObject> findDisplayByName(const Text& name) const;
    Ref<QSoundChannel> playSound(const Text& name, const Text& library = nullptr, int type = 0, double position = 0,
        double volume = 1, const Text& group = nullptr, const Function& finRet = nullptr,
        const Ref<List>& finArgas = nullptr, double startTime = PlaySound::none, double endTime = PlaySound::none,
        double eIn = PlaySound::none, double eOut = PlaySound::none) const;
    // By the engine's clock.
    int setTimeout(const Function&, double delay, Arguments more) const;
    int setInterval(const Function&, double delay, Arguments more) const;
    void clearTimeout(const Value& id) const;
    void clearInterval(const Value& id) const;

    Ref<Map> vobj = record();

private:
    void onEnterFrame();
    Value run(const Ref<DY>& script, const char* method, Arguments = {});

    Ref<DisplayObject> m_clip;
    std::map<int, Ref<DY>> m_scripts; // By their frames.
    std::vector<Ref<DY>> m_frameScripts; // Those that go on whatever frame shows.
};

template <>
Class& classOf<ExecQScript>();
