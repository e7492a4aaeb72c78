#include "display/overlay.h"

#include "display/quad.h"
#include "display/renderer.h"
#include "display/text/text_field.h"

#include <cstdio>

REFLECT(Overlay, Sprite);

void Overlay::construct()
{
    touchable(false);
    const auto back = make<Quad>(230, 56, 0);
    back->alpha(0.6);
    addChild(back);
    m_text = make<TextField>(230, 56, "", TextFormat{ .size = 12, .color = 0xFFFFFF });
    m_text->x(4);
    m_text->y(3);
    addChild(m_text);
}

void Overlay::Time::add(double milliseconds)
{
    sum += milliseconds;
    most = std::max(most, milliseconds);
}

void Overlay::count(double logic, double drawing)
{
    m_logic.add(logic);
    m_drawing.add(drawing);
    if (++m_count < frames)
        return;
    const Renderer::Figures& figures = Renderer::current().figures();
    char text[200];
    std::snprintf(text, sizeof text,
        "%d draws in %d calls\n%d textures, %.1f MB\nlogic %.1f ms (%.1f), drawing %.1f ms (%.1f)", figures.draws,
        figures.calls, figures.textures, double(figures.textureBytes) / (1 << 20), m_logic.sum / frames, m_logic.most,
        m_drawing.sum / frames, m_drawing.most);
    m_text->text(text);
    m_logic = m_drawing = {};
    m_count = 0;
}
