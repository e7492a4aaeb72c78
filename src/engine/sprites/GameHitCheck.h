// Finds whom a strike hits, in one world. Those who are hit react by themselves.

#pragma once

#include "engine/sprites/QGameSprite.h"
#include "engine/sprites/QWorldMCHitCheck.h"

class GameHitCheck final : public Object {
public:
    void construct(const Ref<QWorld>& world) { m_world = world.get(); }

    // Records of all who were looked at. Who is in the attacker's own list may be spared.
    std::vector<HitRecord> check(const Value& area, const Ref<QGameSprite>& attacker);
    // The box between two points, or one point alone, in the coordinates of the attacker's parent.
    std::vector<HitRecord> checkPoint(const std::optional<Point>& from, const Point& to, const Value& area,
        const Ref<QGameSprite>& attacker, double interval = 0, bool isPoint = false);
    // Whether the area would reach him. Nobody notices.
    static bool checkTarget(const Value& area, const Ref<QGameSprite>& attacker, const Ref<QGameSprite>& target);
    bool checkObject(const PlacedArea& one, const PlacedArea& other) const { return one.overlaps(other); }
    // Throws each one back: { qgs, arr }.
    void hitLogic(const Value& area, const Ref<List>& struck, const Ref<QGameSprite>& attacker) const;

private:
    void strikeScene(const PlacedArea& box, const Value& area, const Ref<QGameSprite>& attacker, double interval);
    // The strike has met another one, and nothing comes of it.
    bool isParried(const PlacedArea& box, const Value& area, const Ref<QGameSprite>& attacker,
        const std::vector<Ref<QGameSprite>>& reached) const;

    QWorld* m_world = nullptr;
    QWorldMCHitCheck m_scene;
};

template <>
Class& classOf<GameHitCheck>();
