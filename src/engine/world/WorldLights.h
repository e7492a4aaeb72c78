// The part of a world that knows its lights: those that shine through the dark of a scene, and those that throw
// shadows.

#pragma once

#include "display/container.h"

#include <map>

class QMovieClip;
class QWorld;
class StageLight;

class WorldLights {
public:
    // Displays that are cut out of the dark: { d, p: the container from which it comes, p1, p2: its corners there }.
    Ref<List> lightV = list();
    void addLight(const Ref<DisplayObject>&, const Ref<Container>&);
    void removeLight(const Ref<DisplayObject>&); // The display, or all that come from this container.
    void removeLightByName(const Text& name);

    // How dark it is and who shines: 0 to 5, as StageLight says. The first time makes it dark.
    int lightType() const { return m_type; }
    void lightType(int);
    Ref<StageLight> slight; // Null while it is bright.

    // Lights that throw shadows: { o: a copy of its record in the clip, zm: the clip, x, y, lr: its place and reach on
    // the floor, sd: the shadows by their sprites }.
    Ref<List> lightShadowV = list();
    void checkLightShadow(const Ref<QMovieClip>&); // Finds those of the clip and of all in it, also later ones.
    Value getLightShadowById(const Value& id) const;
    void removeLightShadow(const Value& light); // Disposes of its shadows.
    void flushShadowPosition() { m_mustPlace = m_mustTell = true; } // All of them anew, at the end of the frame.

protected:
    explicit WorldLights(QWorld&);
    ~WorldLights();
    void flushLights(bool hasCameraMoved); // Once a frame.
    void clearLights(); // The dark stays, for the next scene.
    void disposeLights();

private:
    void watch();
    void addSources(const Ref<QMovieClip>&);
    void removeSources(const Ref<QMovieClip>&);
    bool place(const Value& light);
    void changeLinked();

    struct Linked { // A light of the dark that others change.
        double share = 0; // How near the camera was last: 1 at the light.
        double alpha = 1; // These two are those of before.
        Value color = {}; // { r, g, b }
    };

    QWorld& m_world;
    int m_type = 0;
    std::map<std::string, Linked> m_linked; // By their names.
    // A clip shows another frame or comes to the stage, leaves it, or has a new one inside.
    Function m_onShown, m_onGone, m_onGrown;
    bool m_mustPlace = false;
    bool m_mustTell = false; // The sprites' shadows lie elsewhere.
};
