// Asks before something is paid: "btn_取消" says no, any other button yes. Its owner hears true once that is done.
//
//     class Tavern_BuyWin final : public PriceWindow {
//         void onOpen() override { controls->setText("tx_价格", m_price); }
//         void confirm() override { pay<CMD102>({ { "操作", "购买" }, { "数量", m_count } }); }
//     };

#pragma once

#include "ui/GameWindow.h"

class PriceWindow : public GameWindow {
protected:
    void onButton(const Text& name) override { name == "btn_取消" ? leave(false) : confirm(); }
    virtual void confirm() { leave(true); } // The owner pays.

    // What the server refuses can be tried again. The notice comes when it is done.
    template <class Command>
    void pay(Pairs values, const Text& notice = nullptr)
    {
        ask<Command>(values, whileAlive(this, [this, notice] { onPaid(notice); }));
    }

private:
    void onPaid(const Text& notice);
};

template <>
Class& classOf<PriceWindow>();
