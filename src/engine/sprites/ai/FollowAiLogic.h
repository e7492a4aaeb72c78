// Has a fighter go behind somebody, whom he leads him to: a follower, who crosses the floor with his leader.

#pragma once

#include "engine/sprites/ai/QAI.h"

class FollowAiLogic final : public Object, public Animated {
public:
    void construct(const Ref<QAI>& ai);
    void dispose();
    Ref<QGameSprite> follow() const { return m_leader; }
    void follow(const Ref<QGameSprite>& leader); // Null: he stays.
    void advanceTime(double) override;

private:
    void go(int way);
    bool waits();
    bool mayStay();
    bool hasArrived();

    Ref<QAI> m_ai;
    Ref<QGameSprite> m_leader;
    int m_way = 0; // The key that it holds: -1 for left.
    double m_stopX = 0; // Where the leader was when the follower came up to him; no number until then.
    double m_x = 0, m_leaderX = 0; // Where follower and leader were when they were last looked at.
    double m_lastStep = 0; // When the leader moved last.
};

template <>
Class& classOf<FollowAiLogic>();
