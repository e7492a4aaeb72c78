// The root of the game. Once it is on the stage, everything starts:
//
//     Screen::current().classic->addChild(make<Main>());

#pragma once

#include "display/container.h"

class Main final : public Sprite {
public:
    void construct();
    static void uncatchErrorF(const Text& error); // Stops all work, offers a restart and reports the error.

private:
    void init();
};

template <>
Class& classOf<Main>();
