// Reveals new heroes as cards. The clip turns them one by one; before the best one it waits for a moment.
//
//     own(make<Tavern_End>(clip, reply["佣兵"], busyUntil(bind<&ViewClass_Tavern::onRevealed>(this))));
//
// The clip lies where its owner has put it. It has places "card1", "card2", ..., and may tell with an event "card3"
// that this one is about to turn.

#pragma once

#include "Games/Models/RoleModel.h"
#include "ui/GameWindow.h"

class SwfMovieClip;

class Tavern_End final : public GameWindow {
public:
    // `fun` gets 0 when the player is content, 1 or 10 when he wants so many more.
    void construct(const Ref<SwfSprite>& clip, const Value& ids, const Function& fun);
    void dispose() override;
    void onHideMore(); // There are no more to be had.
    void onClick(const Text& name);

    Value arrData;
    bool isHide = false;

private:
    void onButton(const Text& name) override { onClick(name); }
    void addCard(const Ref<SwfSprite>& place, const Ref<RoleModel>& hero);
    void onEvent(const Value& event);
    void onPlayed();

    Ref<SwfMovieClip> m_clip;
    bool m_isPlaying = false;
    int m_bestCard = 0; // 0: none of them is worth the wait.
};

template <>
Class& classOf<Tavern_End>();
