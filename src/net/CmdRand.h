// The sequence numbers that requests carry. The server hands out the seed at login and takes the same steps.

#pragma once

#include "object/class.h"

class CmdRand final : public Object {
public:
    static Ref<CmdRand> getInstance(); // The instance of the whole run: a restart goes on with its numbers.

    void setSeed(int n);
    int next(); // 0 until there is a seed.

    int seed = 0; // The number that was handed out last.
    int lastSeed = 0;

private:
    int m_state = 0;
};

template <>
Class& classOf<CmdRand>();
