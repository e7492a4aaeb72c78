// A texture that fills up while the game runs: pictures and display objects are drawn into it and handed out by name.
// A lost context empties it.

#pragma once

#include "display/rectangle_packer.h"
#include "display/render_texture.h"

#include <map>

class MyRenderTexture final : public RenderTexture {
public:
    ~MyRenderTexture() override;

    void construct(double width, double height, int padding = 1); // Units, up to the next power of two.
    void destroyF();
    void add纹理恢复方法(const Function& fun) { m_onRestore = fun; } // Called when it was emptied, to draw all anew.

    Value addTexture(const Text& name, const Ref<Texture>& texture); // The place it got; null without room.
    Value addTextureFromDisplayobject(const Text& name, const Ref<DisplayObject>& object);
    Ref<Texture> getTexture(const Text& name) const; // Null for a name that was not added.
    Ref<List> getTextures(const Text& prefix = "") const; // The textures in the order of their adding.
    Ref<List> getNames(const Text& prefix = "", const Ref<List>& into = list()) const; // Sorted, whatever their case.

private:
    void restore();

    int m_padding = 1;
    RectanglePacker m_packer{ 0, 0 };
    std::map<std::string, Rectangle, std::less<>> m_regions;
    std::vector<Text> m_names;
    Function m_onRestore;
};

template <>
Class& classOf<MyRenderTexture>();
