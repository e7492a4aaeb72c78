#include "device/hand/hand_files.h"

#include <cstdlib>
#include <filesystem>

static const FileError full("Can't write: the disk is full", true);

static std::string makeTemporaryFolder()
{
    std::string folder = std::filesystem::temp_directory_path() / "device-XXXXXX";
    if (!::mkdtemp(folder.data()))
        throw FileError("Can't create a temporary folder", false);
    return folder;
}

HandFiles::HandFiles(std::string package, std::string storage)
    : LocalFiles(std::move(package), storage.empty() ? makeTemporaryFolder() : storage),
      m_isTemporary(storage.empty())
{
}

HandFiles::~HandFiles()
{
    wait();
    std::error_code error;
    if (m_isTemporary)
        std::filesystem::remove_all(storage(), error);
}

void HandFiles::write(const std::string& path, std::string_view bytes)
{
    if (isFull)
        throw full;
    LocalFiles::write(path, bytes);
}

void HandFiles::writeLater(std::string path, std::string bytes, std::function<void(std::optional<FileError>)> callback)
{
    if (isFull)
        return background().add([] {}, [callback = std::move(callback)] { callback(full); });
    LocalFiles::writeLater(std::move(path), std::move(bytes), std::move(callback));
}
