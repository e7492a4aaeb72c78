// The missions of a dungeon as a row of cards.

#pragma once

#include "ui/GamePanel.h"

class missionSelectOne final : public GamePanel {
public:
    void construct(const Ref<SwfSprite>& sprite, int id, const Value& info, const Function& onChest);

    bool canGet() const; // The mission is explored, and its chest still closed.
    void onShowStepGift(); // The chest may have been opened.
    void choose(bool isChosen);
    void onListed(); // The list has made the whole card touchable; but under its marks lies the chest.
    Point chestPlace() const; // The middle of its button, on the stage.

    int ID = 0;
    Value info;
    bool lock = false;
    bool getted = false;

private:
    void onButton(const Text&) override;
    void show(const char* child, bool shows);

    Function m_onChest;
};

class missionSelect final : public GamePanel {
public:
    // `onChosen` gets the card that was chosen, `onChest` the one whose chest was tapped.
    void construct(const Ref<SwfSprite>& sprite, const Function& onChosen, const Function& onChest);
    void dispose() override;

    void initF(int dungeon); // Chooses the last open mission.
    Ref<missionSelectOne> one(int index) const; // Null when there is none.
    Ref<missionSelectOne> find(int mission) const;

    int now = -1; // The chosen card
    Ref<List> Arr_one = list(); // The cards

private:
    void onCard(int index);
    void clear();

    Function m_onChosen, m_onChest;
};

template <>
Class& classOf<missionSelectOne>();
template <>
Class& classOf<missionSelect>();
