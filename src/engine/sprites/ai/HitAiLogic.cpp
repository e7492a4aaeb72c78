#include "engine/sprites/ai/HitAiLogic.h"

#include "engine/base/QSetTimeout.h"
#include "engine/sprites/GameHitCheck.h"
#include "engine/sprites/ai/QAI.h"
#include "object/random.h"

bool HitAiLogic::reaches(const Attack& attack) const
{
    return (attack.isCross || m_ai.target->parent() == m_ai.bp->parent())
        && GameHitCheck::checkTarget(attack.area, m_ai.bp, m_ai.target);
}

bool HitAiLogic::strikes(bool mayStrike)
{
    if (m_ai.bp->isHoleMovie)
        return false;
    const double now = engineTime();
    Attacks ready, always; // What needs its time and has had it; what needs none.
    for (const std::shared_ptr<Attack>& attack : m_ai.actionArr) {
        if (!attack->area)
            continue;
        if (attack->cd != 0 && std::isnan(attack->pcd))
            attack->pcd = now;
        if (attack->cd == 0)
            always.push_back(attack);
        else if (now - attack->pcd >= attack->cd)
            ready.push_back(attack);
    }
    // The one that takes longest comes first.
    std::ranges::stable_sort(ready, std::greater(), &Attack::cd);
    const auto isOfUse = [&](const auto& attack) { return mayStrike && reaches(*attack); };
    const auto best = std::ranges::find_if(ready, isOfUse);
    std::shared_ptr<Attack> chosen;
    if (best != ready.end()) {
        chosen = *best;
        chosen->pcd = now;
        ready.erase(best);
    } else {
        Attacks near;
        std::ranges::copy_if(always, std::back_inserter(near), isOfUse);
        if (!near.empty())
            chosen = near[static_cast<std::size_t>(Random::below(static_cast<int>(near.size())))];
    }
    for (std::shared_ptr<Attack>* wanted : { &fao, &ao })
        if (chosen && *wanted == chosen) {
            *wanted = nullptr;
            break;
        }
    prefer(ready, always);
    if (!chosen)
        return false;
    const Ref<BasicPerson> person = m_ai.bp;
    person->key_right(false);
    person->key_left(false);
    person->gotoAndPlayLabel(chosen->label);
    return true;
}

void HitAiLogic::prefer(const Attacks& ready, const Attacks& always)
{
    for (auto attack = ready.rbegin(); attack != ready.rend(); ++attack)
        if (std::shared_ptr<Attack>& wanted = (*attack)->isFar ? fao : ao; !wanted || wanted->cd == 0)
            wanted = *attack;
    for (auto attack = always.rbegin(); attack != always.rend(); ++attack)
        if (std::shared_ptr<Attack>& wanted = (*attack)->isFar ? fao : ao; !wanted)
            wanted = *attack;
}
