// A texture that nodes are drawn into. A lost context empties it.

#pragma once

#include "display/display_object.h"
#include "display/texture.h"

class RenderTexture : public Texture {
public:
    // One that is not persistent forgets what it shows with each drawing. `scale`: pixels for a unit; below 0 as many
    // as the GPU display has.
    void construct(double width, double height, bool isPersistent = true, double scale = -1);

    // The node as it is now, on the display or not, and also when it is hidden. A given matrix takes the place of its
    // own position, scale and turn.
    void draw(const Ref<DisplayObject>& node, const Value& matrix = nullptr, double alpha = 1);
    void clear(unsigned color = 0, double alpha = 0);
    bool isLost() const { return m_losses != TextureRoot::losses(); } // There was a loss since it was made.

private:
    bool m_isPersistent = true;
    int m_losses = 0;
};

template <>
Class& classOf<RenderTexture>();
