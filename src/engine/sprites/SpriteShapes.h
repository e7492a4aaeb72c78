// A sprite that becomes another one: the new one stands where he stood, with all that he had.

#pragma once

#include "object/function.h"
#include "object/list.h"

class QGameSprite;

class SpriteShapes {
public:
    static constexpr const char* EVENT_TURN_GAME_SPRITE = "EVENT_TURN_GAME_SPRITE"; // With the new one.

    // Plays the label first, if there is one. The library may be named after a file of the folder "person"; what is not
    // given stays as it is. The class has to be a fighter's, or nothing happens. `finRet` gets the new one, and
    // `argas`.
    void shapeshift(const Text& action, const Value& library = nullptr, const Text& mcName = nullptr,
        const Text& className = nullptr, const Function& finRet = nullptr, const Ref<List>& argas = nullptr);
    void turnGameSprite(const Ref<QGameSprite>& old); // He takes the place of that one, who goes.

    bool beginsShape(); // A label has ended. True if he was to change with it.

protected:
    explicit SpriteShapes(QGameSprite& sprite) : m_sprite(sprite) { }

private:
    void load();
    void change(const Value& library);

    QGameSprite& m_sprite;
    Value m_change; // What he is to become; null for nothing.
};
