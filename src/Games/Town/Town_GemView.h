// The sockets of each hero of the party, beside the bag with the gems.

#pragma once

#include "ui/GameWindow.h"

class BTNControllerGpu;
class HeadIconModel;
class InfoWindow_Item;
class InfoWindow_RoleGem;
class PackageModel;

class Town_GemView final : public GameWindow {
public:
    Town_GemView();
    ~Town_GemView() override;
    void construct(const Function& fun);
    void dispose() override;

    // What the tutorial calls, whose pointer keeps its place:
    void onCheckGuide();
    Value getBtnPosition(const Text&) const { return nullptr; }
    void onGuideBack();

private:
    void onOpen() override;
    void addHeads(const Ref<SwfSprite>& board);
    void selectHead(int index);
    void onThing(int index);
    void onDropped(int index, const Value& place); // `place`: on the stage.
    void mark(int index);

    Ref<PackageModel> mcPackage;
    Ref<InfoWindow_RoleGem> winGem;
    std::vector<Ref<HeadIconModel>> dicTeamRoles;
    Ref<DisplayObject> mcTeamOn; // The mark on the head of the hero who shows.
    Ref<InfoWindow_Item> m_details;
};

template <>
Class& classOf<Town_GemView>();
