// Secrets, such as passwords, encrypted in files. The key has a file of its own that only the user can read.

#pragma once

#include "device/files.h"

#include <array>

class SecretStore {
public:
    SecretStore(Files& files, std::string folder, const std::string& keyFile);

    std::optional<std::string> read(std::string_view name) const; // Throws a FileError when it can't be read now.
    void write(std::string_view name, std::optional<std::string_view> bytes); // std::nullopt deletes it.

private:
    std::string pathOf(std::string_view name) const;
    std::string usableKey() const;
    std::string createKey(const std::string& file) const;

    Files& m_files;
    std::string m_folder;
    std::array<std::string, 2> m_keyFiles; // The second serves while the first can't be read: a new one in its place
                                           // would lose all secrets.
};
