// Reports errors to the game server. What can't be delivered goes out with the next report.

#pragma once

#include "object/class.h"

class MyErrorSend final : public Object {
public:
    static inline Text netURL; // Without one nothing is sent or kept.
    static void useServer(); // Takes the game server's address.
    static void onSendF(const Text& report = nullptr); // Without a new one, what is left of earlier runs.
};

template <>
Class& classOf<MyErrorSend>();
