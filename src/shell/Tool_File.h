// Files as the game uses them. Paths are whole ones of the device, unless a directory is named.

#pragma once

#include "object/bytes.h"

class Tool_File final : public Object {
public:
    static constexpr const char* Type保存_字符串 = "str";
    static constexpr const char* Type保存_二进制 = "byte";

    // Whether the package (or the storage directory) has the file. The first answer is remembered.
    static bool have文件(const Text& path, bool force = false, bool inStorage = false);
    static void on选择图片(const Function& callback); // A picture, or null
    static void on选择文件(const Function& callback, const Text& type, const Text& start = nullptr); // A path, or null
    static void on保存文件(const Text& path, const Value& value, const Text& type = Type保存_字符串);
    static Text onGetStringFromFile(const Text& path, bool isWhole = true);
    static void getBitmapFromFile(const Text& path, const Function& callback);
    static void getByteArrayFromFile(const Text& path, const Value& callback, bool isLater = true); // Bytes, or null
    // Unpacks into a folder of the storage directory, whole or not at all. The callback gets the share done, at last
    // true or false.
    static void onZipF(const Ref<Bytes>& archive, const Text& folder, const Function& callback);
};

template <>
Class& classOf<Tool_File>();
