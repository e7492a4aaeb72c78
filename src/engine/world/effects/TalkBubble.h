// A bubble with a text, as large as that, and perhaps with the name of who speaks. Its place is the tip of its tail.

#pragma once

#include "display/container.h"

class QMovieClip;
class QTextField;
class QUI;

class TalkBubble final : public Sprite {
public:
    TalkBubble();
    ~TalkBubble() override;
    void construct(); // Loads the library "qipao". The last bubble of all gives it back.
    void dispose() override;

    // The text wraps at `maxW`. With direction 1 the bubble lies to the right of its tail, with -1 to the left.
    // `showFin` gets `argas` when it is laid out, which may wait for the library. A later text takes the place of one
    // that waits.
    void showText(const Text& text, double maxW, const Text& speaker = nullptr, int direction = 1,
        const Function& showFin = nullptr, const Ref<List>& argas = nullptr);
    void hidden() { m_waiting = nullptr; } // Nobody wants to see what waits.
    void turnDirection();
    double moveX(double distance, double speakerX); // To the left. The tail still points to the speaker.
    int direction() const { return m_direction; }
    bool isLoadFin() const { return static_cast<bool>(m_panel); }

private:
    void onLibrary(const Value& library);
    Ref<QTextField> write(const Text&, double size, unsigned color, double width);
    void arrange();

    Function m_waiting; // Shows the text that waits for the library.
    int m_direction = 1;
    Ref<QUI> m_panel, m_namePanel;
    Ref<QMovieClip> m_tail;
    Ref<Sprite> m_nameplate; // The name on its panel, at half its size.
    Ref<QTextField> m_text, m_name;
};

template <>
Class& classOf<TalkBubble>();
