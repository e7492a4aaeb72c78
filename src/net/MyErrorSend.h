// Reports errors to the game server. What can't be delivered goes out with the next report.

#pragma once

#include "object/class.h"

class MyErrorSend final : public Object {
public:
    static inline Text netURL; // The address for reports. Without one nothing is sent or kept.
    static void useServer(); // Takes the game server's address.
    static void onSendF(const Text& report = nullptr); // Sends what earlier runs left, and the report if there is one.
};

template <>
Class& classOf<MyErrorSend>();
