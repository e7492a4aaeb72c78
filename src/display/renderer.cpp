// Until the GPU side lands, nothing is drawn.
#include "display/renderer.h"

static Renderer renderer;

Renderer& Renderer::current() { return renderer; }
void Renderer::draw(Painter&, unsigned) { }
void Renderer::draw(Painter&, const Ref<TextureRoot>&, bool) { }
void Renderer::lose() { }
