// Unpacks pictures in the background.

#pragma once

#include "display/bitmap.h"
#include "object/bytes.h"

class BytearrayToDisplay : public Object {
public:
    // `finFun` gets the picture, or null for what is none, and `o`. Bytes never run as code, whatever they hold.
    static void loadBinaryData(const Ref<Bytes>& data, const Function& finFun, const Value& o = nullptr);
    static void cancelLoad(); // What is being unpacked calls nobody any more.
};

template <>
Class& classOf<BytearrayToDisplay>();
