// A sprite and what is around him: the areas of the scene in which his body is, others whom he moves or sucks in, and
// parts of his figure that are hidden.
//
// A scene's area is a record of the world: see WorldAreas.h.

#pragma once

#include "display/display_object.h"
#include "object/list.h"

class QGameSprite;
class QMovieClip;

class SpriteSurroundings {
public:
    static constexpr const char* EVENT_WORLD_AREA_IN = "EVENT_WORLD_AREA_IN"; // With the area, like the next.
    static constexpr const char* EVENT_WORLD_AREA_OUT = "EVENT_WORLD_AREA_OUT";

    bool checkNoJumpLine() const; // Something of the other line is in his way there.
    // Moves him, and gives how much of it a border has refused. He does not push the other one back.
    double addOppsitMove(double way, const Ref<QGameSprite>& other = nullptr);
    // He plays the label and the victim "被吸中", which is drawn to him meanwhile.
    void hitGotoAndPlayLabel(const Ref<QGameSprite>& victim, const Text& label);

    void addHiddenDisplay(const Text& group); // Pictures by the groups that his library has for them.
    void removeHiddenDisplay(const Text& group); // They show again when a frame brings them.
    Ref<List> hiddenDisplayV; // Null without any.

    void hidePictures(); // A frame has brought some.

protected:
    explicit SpriteSurroundings(QGameSprite& sprite) : m_sprite(sprite) { }
    double lookAround(const Value& moved); // How far he must go to leave what pushes him.
    void enterArea(const Value& area, bool isInside);

private:
    template <class Action>
    void forBorders(const Action& action) const;
    void lookForGates(const Value& areas) const;
    Value suctionArea() const;

    QGameSprite& m_sprite;
};
