// The blend modes that engine libraries use besides the usual ones.

#pragma once

#include "object/class.h"

class QBlendMode : public Object {
public:
    static constexpr const char* OVERLAY = "overlay";
    static constexpr const char* OVERLAY2 = "overlay2";
    static constexpr const char* INVERT_MASK = "invert_mask";
    static constexpr const char* BELOW_COLOR = "below_color";
    static constexpr const char* Q_VENK = "q_venk";

    static void registerModes(); // Further calls change nothing.
};

template <>
Class& classOf<QBlendMode>();
