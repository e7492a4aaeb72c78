// What a mission costs and brings.

#pragma once

#include "Games/Models/views/things/IconModel.h"
#include "ui/GamePanel.h"

class missionGift final : public GamePanel {
public:
    void construct(const Ref<SwfSprite>& sprite);

    // Asks the server for what it does not know yet, and calls back once all is shown, or the server did not say.
    void initF(const Value& mission, int id, const Function& onShown);
    void clear(); // Hides the panel, as no mission is chosen.

private:
    void showRewards(const Value& rewards);
    void showInfo(const Value& info);

    int m_id = 0;
    std::vector<Ref<IconModel>> m_cells;
};

template <>
Class& classOf<missionGift>();
