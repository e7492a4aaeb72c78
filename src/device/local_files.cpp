#include "device/local_files.h"

#include "device/device.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <memory>

namespace {

using OpenFile = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;

[[noreturn]] void fail(const char* action, const std::string& path, std::error_code reason)
{
    throw FileError("Can't " + std::string(action) + " " + path + ": " + reason.message(),
        reason == std::errc::no_space_on_device || reason.value() == EDQUOT);
}

[[noreturn]] void fail(const char* action, const std::string& path)
{
    fail(action, path, std::error_code(errno, std::generic_category()));
}

void replace(const std::string& from, const std::string& to, const char* action)
{
    std::error_code error;
    std::filesystem::rename(from, to, error);
    if (error)
        fail(action, to, error);
}

void createFolderOf(const std::string& path)
{
    const std::filesystem::path folder = std::filesystem::path(path).parent_path();
    std::error_code error;
    if (!folder.empty())
        std::filesystem::create_directories(folder, error);
    if (error)
        fail("create the folder of", path, error);
}

void writeFile(const std::string& path, std::string_view bytes)
{
    createFolderOf(path);
    const std::string part = path + ".part";
    try {
        OpenFile file(std::fopen(part.c_str(), "wb"), std::fclose);
        if (!file || std::fwrite(bytes.data(), 1, bytes.size(), file.get()) != bytes.size())
            fail("write", path);
        if (std::fclose(file.release()) != 0)
            fail("write", path);
        replace(part, path, "write");
    } catch (const FileError&) {
        std::remove(part.c_str());
        throw;
    }
}

std::optional<std::string> readFile(const std::string& path)
{
    const OpenFile file(std::fopen(path.c_str(), "rb"), std::fclose);
    if (!file)
        return std::nullopt;
    std::error_code error;
    const auto size = std::filesystem::file_size(path, error);
    std::string bytes((error ? 0 : size) + 1, '\0'); // One more, so that a single call also finds the end.
    std::size_t length = 0;
    while (const std::size_t count = std::fread(bytes.data() + length, 1, bytes.size() - length, file.get())) {
        length += count;
        if (length == bytes.size())
            bytes.resize(2 * length);
    }
    if (std::ferror(file.get()))
        return std::nullopt;
    bytes.resize(length);
    return bytes;
}

} // namespace

LocalFiles::LocalFiles(std::string package, std::string storage)
    : m_package(std::move(package)),
      m_storage(std::move(storage))
{
}

bool LocalFiles::exists(const std::string& path) const
{
    std::error_code error;
    return std::filesystem::exists(path, error);
}

std::optional<std::string> LocalFiles::read(const std::string& path) const { return readFile(path); }

// What changes files waits for the background, whose work was asked for earlier.

void LocalFiles::write(const std::string& path, std::string_view bytes)
{
    wait();
    writeFile(path, bytes);
}

void LocalFiles::remove(const std::string& path)
{
    wait();
    std::error_code error;
    std::filesystem::remove_all(path, error);
    if (error)
        fail("remove", path, error);
}

void LocalFiles::move(const std::string& from, const std::string& to)
{
    wait();
    createFolderOf(to);
    replace(from, to, "move a file to");
}

std::vector<std::string> LocalFiles::list(const std::string& directory) const
{
    std::vector<std::string> names;
    std::error_code error;
    for (std::filesystem::directory_iterator entry(directory, error), end; !error && entry != end;
         entry.increment(error))
        names.push_back(entry->path().filename().string());
    std::sort(names.begin(), names.end());
    return names;
}

void LocalFiles::readLater(std::string path, std::function<void(std::optional<std::string>)> callback)
{
    const auto bytes = std::make_shared<std::optional<std::string>>();
    m_background.add([path = std::move(path), bytes] { *bytes = readFile(path); },
        [bytes, callback = std::move(callback)] { callback(std::move(*bytes)); });
}

void LocalFiles::writeLater(std::string path, std::string bytes, std::function<void(std::optional<FileError>)> callback)
{
    const auto error = std::make_shared<std::optional<FileError>>();
    const auto work = [path = std::move(path), bytes = std::move(bytes), error] {
        try {
            writeFile(path, bytes);
        } catch (const FileError& caught) {
            *error = caught;
        }
    };
    m_background.add(work, [error, callback = std::move(callback)] { callback(*error); });
}

void LocalFiles::poll() { m_background.deliver(Device::current()); }
