// Secrets, such as passwords, encrypted in files. The key has a file of its own that only the user can read.

#pragma once

#include "device/files.h"

class SecretStore {
public:
    SecretStore(Files& files, std::string folder, std::string keyFile);

    std::optional<std::string> read(std::string_view name) const;
    void write(std::string_view name, std::optional<std::string_view> bytes); // std::nullopt deletes it.

private:
    std::string pathOf(std::string_view name) const;
    std::string createKey() const;

    Files& m_files;
    std::string m_folder;
    std::string m_keyFile;
};
