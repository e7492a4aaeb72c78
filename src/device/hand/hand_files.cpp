/*
 * Puts two countdowns in front of the real file operations, one of writes that still succeed and
 * one of reads that fail.
 */
#include "device/hand/hand_files.h"

#include <cstdlib>
#include <filesystem>

static std::string makeTemporaryFolder()
{
    std::string folder = std::filesystem::temp_directory_path() / "device-XXXXXX";
    if (!::mkdtemp(folder.data()))
        throw FileError("Can't create a temporary folder", false);
    return folder;
}

// `storage` is copied, not moved, because m_isTemporary still asks whether it was empty.
HandFiles::HandFiles(std::string package, std::string storage)
    : LocalFiles(std::move(package), storage.empty() ? makeTemporaryFolder() : storage),
      m_isTemporary(storage.empty())
{
}

HandFiles::~HandFiles()
{
    // Background work may still write into the folder, so it has to end before the folder goes.
    wait();
    std::error_code error;
    if (m_isTemporary)
        std::filesystem::remove_all(storage(), error);
}

std::optional<std::string> HandFiles::read(const std::string& path) const
{
    if (failuresLeft == 0 || !path.ends_with(unreadable))
        return LocalFiles::read(path);
    --failuresLeft;
    return std::nullopt;
}

void HandFiles::save(const std::string& path, std::string_view bytes) const
{
    if (writesLeft == 0)
        throw FileError("Can't write " + path + ": the disk is full", true);
    // `unlimited` is negative: it passes both checks and is never counted down.
    if (writesLeft > 0)
        --writesLeft;
    LocalFiles::save(path, bytes);
}
