// What a sprite does: the label that its clip plays, and what follows when it ends, when he lands and when he has died.
//
// A label's record may say: `e_label` (what follows, `etmt` milliseconds later), `be_label` (instead, where he has
// driven somebody into a corner), `f_label` (what follows when he lands), `f_r` (he goes), `loop` (so many passes more;
// 0: until another label begins), `px`, `py` and `p_o` (he is thrown), `i_y` (he comes from above or below the scene),
// `isNoHold`, `ncb`, `cx`, `ea`, `turnEnable`, `asn`.

#pragma once

#include "display/event.h"

#include <limits>

class QGameSprite;

class SpriteLabels {
public:
    // Whoever does this does not come to his feet before he has lain on the floor, however low he is.
    static bool isThrownDown(const Text& label);
    bool isFly() const; // He is high up, or is still to land.
    Text f_label() const { return m_landing; } // What he plays when he lands.
    void f_label(const Text&); // A label that his clip lacks is none.
    void setCurrLabelObj(const Value& label);
    // Whoever calls a listener compares this with before: another number means that the sprite does something else now.
    int labelNumber() const { return m_number; }
    void forceLabel(Text label); // Also when he does not let himself be interrupted.
    bool hasStopped() const; // His clip will not tell of an end any more.
    void hiddenDie(); // He stops, fades and goes.

    Value currLabelObj; // The record of what he plays.
    Text d_label = "空中"; // What he plays in the air.
    Text beLabel;
    double loopNum = off;
    bool isHoleMovie = false; // He does not let himself be interrupted.
    bool isCheckBorder = true; // Bodies push each other,
    bool inLogicCheckBorder = true; // unless the label says no.
    bool turnEnable = false;
    double g_asn = off;
    double gotoAndPlayTime = 0; // When the label began, by the engine's clock.
    bool isNoHiddenDie = false; // The dead one lies there for ever.
    bool isCheckFrameCompleteFly = true; // What he does in the air goes on until he lands.

protected:
    static constexpr double off = std::numeric_limits<double>::quiet_NaN();

    explicit SpriteLabels(QGameSprite& sprite) : m_sprite(sprite) { }
    Value startLabel(const Text& label, bool isPlayToEnd, bool reverse);
    bool endLabel(const Ref<Event>& event); // True if something follows. Later listeners do not hear of it then.
    void land();
    void forgetLabels(); // Nothing is to follow any more.

private:
    bool has(const Text& label) const;
    void leaveLabel(const Text& next);
    void begin(const Text& label, const Value& record);
    Text landingOf(const Text& label, const Value& record) const;
    bool goOn();
    void endInAir(const Text& label);
    bool retreat();
    void endDead(const Text& label);

    QGameSprite& m_sprite;
    int m_number = 0;
    Text m_landing;
    int m_endTimer = 0; // The numbers of what is to follow; 0 without.
    int m_deathTimer = 0;
};
