// What a sprite throws: knives, arrows, balls of fire. A frame of his clip tells of each, and it flies on by itself as
// a sprite of his camp.
//
// Its options: `px`, `py`, `gravity`, `force` or `p_o` (how it flies), `ar`, `fr`, `mr` (how it turns, in degrees),
// `ap` (it comes down on an enemy before him), `hit` (it strikes on its whole way), `hp` (only where its middle
// passes), `onHit` (see SpriteStrikes.h), `cx` (it leaves after-images).

#pragma once

#include "display/event.h"

class QGameSprite;

class SpriteProps {
public:
    static constexpr const char* EVENT_ADDPROP_LISTENER = "addProp"; // With what he has thrown.

    bool isProp() const; // He is such a thing himself, by his name.
    void throwProp(const Value& announced); // { libObj, cfo: its place in him, e_o: its effect }
    // The options for a screen of 1536 units, in a world's own. Without gravity and force it flies straight.
    static Ref<Map> getFormatOP(const Value& options, double scale);
    // { len_num, num }: how far he flies so, and in how many steps.
    Value getPowerLen(double px, double py, double gravity) const;

    Ref<QGameSprite> prop_user; // Who has thrown this one.
    Ref<Map> catchProp; // Things of which there is only one, by the names of their clips. Null without.

protected:
    explicit SpriteProps(QGameSprite& sprite) : m_sprite(sprite) { }

private:
    void launch(const Ref<QGameSprite>& prop, const Value& options);
    void place(const Ref<QGameSprite>& prop, const Value& there) const;
    void layer(const Ref<QGameSprite>& prop, const Text& position) const;
    void start(const Ref<QGameSprite>& prop, const Value& options) const;

    QGameSprite& m_sprite;
};
