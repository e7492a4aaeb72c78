// Asks before something is paid: "btn_取消" says no, any other button yes. Its owner hears true once that is done.
//
//     class Tavern_BuyWin final : public PriceWindow {
//         Value price() const override { return SData_Shop::getInstance()->Dic[type + "招募券"]; }
//         void onPrice(const Value& price) override { controls->setText("tx_价格", price["价格"]); }
//         void confirm() override { pay<CMD102>({ { "操作", "购买" }, { "类型", type }, { "数量", num } }); }
//     };

#pragma once

#include "ui/GameWindow.h"

class PriceWindow : public GameWindow {
protected:
    virtual Value price() const { return {}; } // As the tables have it now: the server may replace them at any time.
    virtual void onPrice(const Value&) { } // Shows it. The player pays this price, or nothing.
    void onOpen() override;
    void onButton(const Text& name) override;
    virtual void confirm() { leave(true); } // The owner pays.

    // What the server refuses can be tried again. The notice comes when it is done.
    template <class Command>
    void pay(Pairs values, const Text& notice = nullptr)
    {
        ask<Command>(values, whileAlive(this, [this, notice] { onPaid(notice); }));
    }

private:
    void onPaid(const Text& notice);

    Value m_seen; // The price that the player was shown.
};

template <>
Class& classOf<PriceWindow>();
