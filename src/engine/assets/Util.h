// What the engine knows of the game around it.

#pragma once

#include "object/class.h"

class Util : public Object {
public:
    // Where files lie: in the package, and updated ones in the storage. Native paths without a separator at the end.
    static inline Text applicationDirectoryPath = "";
    static inline Text tmpDirectoryPath = "";

    // How they are read. Without these the engine reads what lies in the package.
    static inline Function getFileByteArray; // (path): its bytes, or null.
    static inline Function
        getFileByteArraySync; // (path, callback, more values for it): false if there is no such file.
    static inline Function cancelSyncLoad;
};

template <>
Class& classOf<Util>();
