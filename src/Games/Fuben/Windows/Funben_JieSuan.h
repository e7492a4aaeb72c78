// The end of a run: what it brought the player and his heroes.

#pragma once

#include "ui/GameWindow.h"

class Funben_JieSuan final : public GameWindow {
public:
    // `way`: how the run ended, "出口", "回城券" or "死亡". The callback comes when the player leaves.
    void construct(const Function& fun, const Text& way);

    static Ref<List> drawnRewards(const Value& result); // The rewards, with the random equipment drawn.

private:
    void send();
    void onReply(const Value& reply);
    void onRefused(const Value& reason);
    void onOpen() override;
    void onButton(const Text& name) override;
    void showRewards(const Ref<SwfSprite>& panel);
    void showLoot(const Ref<SwfSprite>& panel, bool isPassed);
    void showHeroes(const Ref<SwfSprite>& sheet);

    Text m_way;
    Text m_fallen; // The leader's name if he fell.
    Value m_result;
};

template <>
Class& classOf<Funben_JieSuan>();
