// The package, which is only read, and the storage directory.

#pragma once

#include <functional>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

struct FileError : std::runtime_error {
    FileError(const std::string& reason, bool isDiskFull) : runtime_error(reason), isDiskFull(isDiskFull) { }
    bool isDiskFull;
};

class Files {
public:
    virtual ~Files() = default;

    virtual std::string package() const = 0; // Native paths without a separator at the end.
    virtual std::string storage() const = 0;

    // The one way from a name that comes from outside to a path: nothing when it would leave the directory.
    static std::optional<std::string> inside(std::string_view directory, std::string_view name);

    virtual bool exists(const std::string& path) const = 0;
    virtual std::optional<std::string> read(const std::string& path) const = 0; // Nothing when it can't be read.
    // For what would be lost if it were taken for absent, and written anew: throws a FileError when the file is there
    // but can't be read now.
    std::optional<std::string> readIfThere(const std::string& path) const;
    // Creates folders. The old file stands until the new one is whole. Throws a FileError.
    virtual void write(const std::string& path, std::string_view bytes) = 0;
    virtual void remove(const std::string& path) = 0; // Removes a folder with all that it holds. Throws a FileError.
    virtual void move(const std::string& from, const std::string& to)
        = 0; // Replaces in one step, also a folder. Throws a FileError.
    virtual std::vector<std::string> list(const std::string& directory) const = 0; // Names, sorted.

    // The same in the background. The callback comes in a later frame.
    virtual void readLater(std::string path, std::function<void(std::optional<std::string>)>) = 0;
    virtual void writeLater(std::string path, std::string bytes, std::function<void(std::optional<FileError>)>) = 0;
    // Unpacks a zip archive into a folder, which changes in one step, or not at all. What it held stays unless the
    // archive has a file of the same name. An entry that points out of the folder is an error.
    virtual void unpackLater(std::string archive, std::string folder, std::function<void(double share)> onProgress,
        std::function<void(std::optional<FileError>)>)
        = 0;
    virtual void poll() = 0; // Delivers what has finished.
};
