/*
 * Builds paths below a directory from names, part by part, and tells a file that can't be read
 * from one that is absent.
 */
#include "device/files.h"

#include <filesystem>

std::optional<std::string> Files::readIfThere(const std::string& path) const
{
    std::optional<std::string> bytes = read(path);
    if (!bytes && exists(path))
        throw FileError("Can't read " + path, false);
    return bytes;
}

std::optional<std::string> Files::inside(std::string_view directory, std::string_view name)
{
    if (name.find('\\') != name.npos || name.find('\0') != name.npos)
        return std::nullopt;
    std::string path(directory);
    for (const std::filesystem::path& part : std::filesystem::path(name)) {
        // Any ".." is refused, even in "a/../b", which would stay inside. "a//./b" below "/s"
        // becomes "/s/a/b".
        if (part == ".." || part.is_absolute())
            return std::nullopt;
        if (!part.empty() && part != ".")
            (path += '/') += part.string();
    }
    if (path.size() == directory.size())
        return std::nullopt; // The name means the directory itself.
    return path;
}
