// Runs the scripts that lie on the frames of a clip. Each text is the inside of a class, of which one object is made
// when its frame is first shown. It may have the methods onStart, onFrame, onEnterFrame, onFrameComplete,
// onUnderAttack, onShake and dispose, and knows `qmc` (the clip), `qobj` (for all scripts of the clip), `gobj` (for
// all) and `exec`.

#pragma once

#include "display/display_object.h"
#include "engine/base/PlaySound.h"
#include "script/parser/DY.h"

class QMovieClip;

class ExecQScript final : public Object {
public:
    static inline Ref<Map> gobj;
    static inline Ref<List> execCatch; // All instances that are alive.

    void construct(const Ref<DisplayObject>& clip);
    void dispose();

    // An error in a script becomes a warning; the clip goes on.
    void exeScript(const Text& script, int frame);
    void frameComplete(int frame);
    bool onUnderAttack(const Value& sprite, const Value& area, const Value& hitArea, const Value& effect);
    void onShake();
    Value getCurrQScript() const; // The script of the frame that the clip shows.

    // What the scripts call:
    double getRandom(double n = 0) const; // 0 to 1, or a whole number below n.
    Point getPoint(double x, double y) const { return { x, y }; }
    void log(const Value& text, int kind = 0) const;
    void apartLogic(const Ref<QMovieClip>& clip, double xp = 0, double yp = 0) const; // Breaks it into its parts.
    Ref<DisplayObject> findDisplayByName(const Text& name) const;
    Ref<QSoundChannel> playSound(const Text& name, const Text& library = nullptr, int type = 0, double position = 0,
        double volume = 1, const Text& group = nullptr, const Function& finRet = nullptr,
        const Ref<List>& finArgas = nullptr, double startTime = PlaySound::none, double endTime = PlaySound::none,
        double eIn = PlaySound::none, double eOut = PlaySound::none) const;
    // Delays go by the engine's clock.
    int setTimeout(const Function&, double delay, Arguments more) const;
    int setInterval(const Function&, double delay, Arguments more) const;
    void clearTimeout(const Value& id) const;
    void clearInterval(const Value& id) const;
    // The world, if any, does these. Without it, distances have the engine's usual scale, and nothing else happens.
    Value getWorld() const;
    void checkWorldBorder() const;
    double formatPower(double n) const;
    double powerScale() const;
    Value getWorldAreaById(const Value& id) const;
    void removeWorldArea(const Value& area) const;
    void removeArea(const Value& area) const;
    void setWorldAreaDisable(const Value& id, bool disable) const;
    void setLightShadowVisible(const Value& id, bool isVisible) const;
    void setAroundSoundDisable(const Value&, bool) const { }
    void playFloorSound(const Value& type) const;

    Ref<Map> vobj = record();

private:
    struct FrameScript {
        int frame;
        Text text;
        Ref<DY> object;
    };
    void onEnterFrame();
    void start(const Text& script, int frame);
    Ref<DY> scriptOf(int frame) const; // Null without one.
    static Value run(const Ref<DY>& script, const char* method, Arguments = {});
    static Value askWorld(const char* method, Arguments = {});

    Ref<DisplayObject> m_clip;
    std::vector<FrameScript> m_scripts; // The oldest first.
};

template <>
Class& classOf<ExecQScript>();
