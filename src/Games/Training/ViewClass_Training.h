// The training camp, where heroes get stars for shards, and others are taken apart for them.

#pragma once

#include "Games/Models/views/heroes/RoleListModel.h"
#include "ui/GameWindow.h"

class Training_smash;
class Training_starUp;

class ViewClass_Training final : public GameWindow {
public:
    ViewClass_Training();
    ~ViewClass_Training() override;
    void construct(const Value& info); // {"from", "fun": hears when the player leaves}

    // What the tutorial calls:
    void onCheckGuide();
    Value getBtnPosition(const Text&) { return nullptr; } // Its pointer stays where the picture has it.
    void onGuideBack(const Value&) { busy(false); }

private:
    void onOpen() override;
    void onSelect(const Text& group, const Value& option) override;
    void onHero();
    void showShards();

    void onRaise(const Value& report);
    void onRaised(const Ref<RoleModel>& hero, int star, const Value& values, const Value& reply);
    void onSmash(const Text& operation, const Value& heroes);
    void smash(const Value& heroes);
    void onSmashed(const Value& reply);

    Ref<RoleListModel> m_heroes;
    Ref<Training_starUp> m_star; // The open page is this or the next one.
    Ref<Training_smash> m_smash;
};

template <>
Class& classOf<ViewClass_Training>();
