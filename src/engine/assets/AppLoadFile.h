// Reads files for the engine, by their native paths.

#pragma once

#include "object/bytes.h"

class AppLoadFile : public Object {
public:
    static void install(); // Makes the engine read its files this way.

    static Ref<Bytes> getFileByteArray(const Text& path); // Null when there is no such file.
    // Reads in the background: `callback` gets the bytes, or null for an unreadable file, and then the other values.
    // False, and no call, when there is no such file.
    static bool getFileByteArraySync(const Text& path, const Function& callback, const Ref<List>& values = nullptr);
    static void cancelSyncLoad(); // What is being read calls nobody any more.
};

template <>
Class& classOf<AppLoadFile>();
