// The blessings of a god's statue: the player takes one of three, and may have it drawn anew before he keeps it. There
// is no way out but a blessing, unless the server refuses one.

#pragma once

#include "ui/GameWindow.h"

class Fuben_StatueWindow final : public GameWindow {
public:
    // The callback hears whether the statue is spent. `blessings`: {"描述"} by number from 1 to 3.
    void construct(const Function& fun, const Value& blessings, const Text& square);

    Text strPo; // The statue's square.
    Value nowBuff; // The blessing that the player has chosen.

private:
    void onOpen() override;
    void onButton(const Text& name) override;
    void choose(int number);
    void showBlessing(const Value& reply);
    void request(Pairs values, const Function& onDone);
    void showLayer(bool isChosen) const;
    void showExit(bool shows) const;

    Value m_blessings;
};

template <>
Class& classOf<Fuben_StatueWindow>();
