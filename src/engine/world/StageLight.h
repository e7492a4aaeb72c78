// The dark over a scene, with holes of light. Types:
//
//     0  a light of its own colour goes with whom the camera follows
//     1  the dark is cut out around him
//     2  his light lightens what it falls on
//     3  as 1, and the scene's lights are cut out, too
//     4  as 2, and so do the scene's lights
//     5  only the scene's lights do
//
// The scene's "property" says how dark it is and how the light looks.

#pragma once

#include "display/quad.h"
#include "display/render_texture.h"

#include <optional>

class QWorld;

class StageLight final : public Object {
public:
    void construct(const Ref<QWorld>& world);
    void readScene(); // What the world's scene does not say stays as it is.
    void dispose();
    void advance(); // Once a frame. What has not changed is not drawn anew.

    int stageStype() const { return m_type; }
    void stageStype(int type);
    void flushLight() { m_isDue = true; } // Some light looks different.

    // The dark, and the light that goes with somebody, which is so many units wide.
    double lba() const { return m_darkAlpha.value_or(showsSceneLights() ? 0.05 : 0.85); }
    void lba(double alpha);
    unsigned lbc_col() const { return m_darkColor.value_or(showsSceneLights() ? 0xFFFFFF : 0); }
    void lbc_col(unsigned color);
    double lightBgAlpha() const { return lba(); } // The same under other names
    void lightBgAlpha(double alpha) { lba(alpha); }
    unsigned lightBgColor() const { return lbc_col(); }
    void lightBgColor(unsigned color) { lbc_col(color); }
    double lightAlpha() const { return m_light->alpha(); }
    void lightAlpha(double alpha);
    unsigned lightColor() const { return m_light->color(); }
    void lightColor(unsigned color);
    double lightSize() const { return m_size; }
    void lightSize(double size);

    // The scene's lights by the names of their displays: { lba: alpha, lbc_col: colour }.
    Ref<Map> lightProperty = record();
    Value getLightObjByName(const Text& name);

    // A round light, 200 wide: solid to more than half of its radius, then it fades. Three colours and alphas.
    static Ref<Texture> getMaskLightT(const Ref<List>& colors = nullptr, const Ref<List>& alphas = nullptr);

private:
    struct Shown {
        Ref<DisplayObject> light;
        Matrix place; // In the picture
        bool operator==(const Shown&) const = default;
    };
    bool showsSceneLights() const { return m_type >= 3 && m_type <= 5; }
    std::optional<Point> followed() const; // The middle of whom the camera follows.
    void cover();
    void carryLight();
    std::vector<Shown> shown() const;
    void draw(const std::vector<Shown>& lights);

    Ref<QWorld> m_world;
    int m_type = 0;
    std::optional<double> m_darkAlpha; // Each type has its usual dark.
    std::optional<unsigned> m_darkColor;
    double m_size = 900;
    Ref<RenderTexture> m_picture; // The dark with its holes, ...
    Ref<Image> m_cover; // ... which lies over the whole stage.
    Ref<Image> m_light; // That of whom the camera follows.
    std::optional<Point> m_place; // Nobody has been followed yet if there is none.
    bool m_isDue = true;
    int m_losses = 0; // Of GPU contexts: each one has emptied the picture.
    std::vector<Shown> m_drawn; // What the picture shows.
};

template <>
Class& classOf<StageLight>();
