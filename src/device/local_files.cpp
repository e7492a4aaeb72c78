#include "device/local_files.h"

#include "device/archive.h"
#include "device/device.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdio>
#include <fcntl.h>
#include <filesystem>
#include <memory>
#include <unistd.h>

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

// Folders change places, and then the old one goes. Where the file system can't do that, the old one makes room first.
void replaceFolder(const std::string& from, const std::string& to, std::error_code& error)
{
    std::string old = from;
    if (::renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_EXCHANGE) != 0) {
        old = to + ".old";
        std::filesystem::remove_all(old, error);
        std::filesystem::rename(to, old, error);
        if (error)
            return;
        std::filesystem::rename(from, to, error);
        if (std::error_code ignored; error)
            return std::filesystem::rename(old, to, ignored);
    }
    std::filesystem::remove_all(old, error);
}

void replace(const std::string& from, const std::string& to, const char* action)
{
    std::error_code error;
    std::filesystem::rename(from, to, error);
    if (error == std::errc::directory_not_empty || error == std::errc::file_exists) {
        error.clear();
        replaceFolder(from, to, error);
    }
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

std::optional<std::string> readFile(const std::string& path)
{
    const OpenFile file(std::fopen(path.c_str(), "rb"), std::fclose);
    if (!file)
        return std::nullopt;
    std::error_code error;
    const auto size = std::filesystem::file_size(path, error);
    std::string bytes((error ? 0 : size) + 1, '\0'); // One byte more lets a single call also find the end.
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
    : m_package(package.empty() ? (std::filesystem::read_symlink("/proc/self/exe").parent_path() / "package").string()
                                : std::move(package)),
      m_storage(std::move(storage))
{
}

bool LocalFiles::exists(const std::string& path) const
{
    std::error_code error; // A disk that fails does not say that a file is missing.
    return std::filesystem::exists(path, error) || error == std::errc::io_error;
}

std::optional<std::string> LocalFiles::read(const std::string& path) const { return readFile(path); }
std::optional<std::string> LocalFiles::readWhole(const std::string& path) { return readFile(path); }

void LocalFiles::save(const std::string& path, std::string_view bytes) const { writeWhole(path, bytes); }

void LocalFiles::writeWhole(const std::string& path, std::string_view bytes)
{
    createFolderOf(path);
    const std::string part = path + ".part";
    try {
        OpenFile file(std::fopen(part.c_str(), "wb"), std::fclose);
        if (!file || std::fwrite(bytes.data(), 1, bytes.size(), file.get()) != bytes.size()
            || std::fflush(file.get()) != 0 || ::fsync(::fileno(file.get())) != 0 || std::fclose(file.release()) != 0)
            fail("write", path);
        replace(part, path, "write");
    } catch (const FileError&) {
        std::remove(part.c_str());
        throw;
    }
}

// Each change of a file waits for the work in the background, which was asked for earlier.

void LocalFiles::write(const std::string& path, std::string_view bytes)
{
    wait();
    save(path, bytes);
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
    const auto work = [this, path = std::move(path), bytes = std::move(bytes), error] {
        try {
            save(path, bytes);
        } catch (const FileError& caught) {
            *error = caught;
        }
    };
    m_background.add(work, [error, callback = std::move(callback)] { callback(*error); });
}

// Fills a new folder beside the old one, which then takes its place. It runs on the background thread.
struct LocalFiles::Unpacking {
    void run(int step)
    {
        if (hasFailed)
            return;
        std::error_code ignored;
        try {
            if (step == 0)
                std::filesystem::remove_all(part, ignored); // An earlier run may have ended half-way.
            step < archive->size() ? unpack(step) : finish();
        } catch (const FileError& caught) {
            fail(caught);
            std::filesystem::remove_all(part, ignored);
        }
    }

    void fail(const FileError& reason)
    {
        error = reason;
        hasFailed = true;
    }

    void unpack(int index) const
    {
        const std::string name = archive->name(index);
        if (name.ends_with('/'))
            return;
        const std::optional<std::string> path = Files::inside(part, name);
        if (!path)
            throw FileError("Can't unpack " + name + ": it points out of its folder", false);
        files.save(*path, archive->read(index));
    }

    void finish() const
    {
        if (!files.exists(part)) // The archive has no files.
            return;
        std::error_code failure;
        for (std::filesystem::recursive_directory_iterator entry(folder, failure), end; !failure && entry != end;
             entry.increment(failure)) {
            const std::string path = part + entry->path().string().substr(folder.size());
            if (!entry->is_regular_file(failure) || files.exists(path))
                continue;
            const std::optional<std::string> bytes = readFile(entry->path());
            if (!bytes)
                ::fail("read", entry->path());
            files.save(path, *bytes);
        }
        if (failure && failure != std::errc::no_such_file_or_directory)
            ::fail("read", folder, failure);
        replace(part, folder, "replace");
    }

    const LocalFiles& files;
    std::string folder;
    std::string part = folder + ".part";
    std::optional<Archive> archive = std::nullopt;
    std::optional<FileError> error = std::nullopt; // The error is for the last delivery only.
    std::atomic<bool> hasFailed = false;
};

void LocalFiles::unpackLater(std::string archive, std::string folder, std::function<void(double share)> onProgress,
    std::function<void(std::optional<FileError>)> callback)
{
    const std::shared_ptr<Unpacking> unpacking(new Unpacking{ *this, std::move(folder) });
    try {
        unpacking->archive.emplace(std::move(archive));
    } catch (const FileError& caught) {
        unpacking->fail(caught);
    }
    const int count = unpacking->hasFailed ? 0 : unpacking->archive->size();
    for (int index = 0; index < count; ++index)
        m_background.add([=] { unpacking->run(index); },
            [=] {
                if (onProgress && !unpacking->hasFailed)
                    onProgress(static_cast<double>(index) / count);
            });
    m_background.add([=] { unpacking->run(count); }, [=] { callback(unpacking->error); });
}

void LocalFiles::poll() { m_background.deliver(Device::current()); }
