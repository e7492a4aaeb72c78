// The weight of a blow: the one who strikes stands still for a moment, the one who is struck is shaken to and fro,
// sparks fly, and it is heard.
//
//     spark = make<HitEffectLogic>()->start(attacker, hit, victim, area, onEnd);
//     victim->parent()->addChild(spark);

#pragma once

#include "display/animation_clock.h"
#include "engine/movie/QMovieClip.h"

class WorldSprite;

class HitEffectLogic final : public Object, public Animated {
public:
    // `hit`: the attacker's, { dus: its sound, hns: it holds nobody still }. `finCS` goes to the callback, and may have
    // another one in `o`. `num` and `gsNum` are the steps of the victim and, backwards, of the attacker; he goes on
    // with the end of them, or after `stopTime` milliseconds. Gives the sparks; the caller places them.
    Ref<QMovieClip> start(const Ref<WorldSprite>& who, const Value& hit, const Ref<QMovieClip>& victim,
        const Value& area, const Function& hitFinFun = nullptr, const Value& finCS = nullptr, int num = 4,
        double stopTime = 0, const Text& mcName = "打击效果", int gsNum = 0, double shankNum = 15);
    void timeScale(double); // Of the steps and the sparks.
    void stopDelay() { finish(); } // Ends it now.
    void advanceTime(double seconds) override;

    int num = 0;

private:
    void playSound(const Value& hit, const Value& area, const Value& effect) const;
    void pulse() const;
    void hold(double stopTime);
    void keepHolding() const;
    bool holds() const;
    void release();
    void step();
    void finish();
    void finishVictim();
    void finishAttacker();

    Ref<WorldSprite> m_attacker;
    Ref<QMovieClip> m_victim;
    Ref<QMovieClip> m_sparks;
    Function m_onEnd;
    Value m_value;
    int m_attackerSteps = 0;
    int m_steps = 0; // Made so far.
    double m_push = 0; // The next step's.
    double m_victimX = 0, m_attackerX = 0; // Where they stood.
    bool m_holdsClip = false; // What of the attacker stands still for it.
    bool m_holdsFlight = false;
    int m_releaseTimer = 0; // 0 when he is held until the end.
    double m_period = 20;
    double m_lastStep = 0;
    bool m_isVictimDone = true;
    bool m_isAttackerDone = true;
};

template <>
Class& classOf<HitEffectLogic>();
