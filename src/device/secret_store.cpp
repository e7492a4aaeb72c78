#include "device/secret_store.h"

#include "device/crypto.h"

#include <sys/stat.h>

static constexpr int keyLength = 32;

SecretStore::SecretStore(Files& files, std::string folder, const std::string& keyFile)
    : m_files(files),
      m_folder(std::move(folder)),
      m_keyFiles{ keyFile, keyFile + ".2" }
{
}

std::string SecretStore::pathOf(std::string_view name) const { return m_folder + "/" + Crypto::sha256(name); }

std::optional<std::string> SecretStore::read(std::string_view name) const
{
    const auto bytes = m_files.readIfThere(pathOf(name));
    if (!bytes)
        return std::nullopt;
    bool isKeyUnread = false;
    for (const std::string& file : m_keyFiles) {
        const auto key = m_files.read(file);
        if (auto secret = key ? Crypto::decrypt(*bytes, *key, name) : std::nullopt)
            return secret;
        isKeyUnread |= !key && m_files.exists(file);
    }
    if (isKeyUnread)
        throw FileError("Can't read the key of " + m_folder, false);
    return std::nullopt;
}

void SecretStore::write(std::string_view name, std::optional<std::string_view> bytes)
{
    if (!bytes)
        return m_files.remove(pathOf(name));
    m_files.write(pathOf(name), Crypto::encrypt(*bytes, usableKey(), name));
}

std::string SecretStore::usableKey() const
{
    for (const std::string& file : m_keyFiles) {
        const auto key = m_files.read(file);
        if (key && key->size() == keyLength)
            return *key;
        if (key || !m_files.exists(file))
            return createKey(file);
    }
    throw FileError("Can't read a key of " + m_folder, false);
}

std::string SecretStore::createKey(const std::string& file) const
{
    const std::string key = Crypto::randomBytes(keyLength);
    const mode_t usual = ::umask(077);
    try {
        m_files.write(file, key);
    } catch (...) {
        ::umask(usual);
        throw;
    }
    ::umask(usual);
    return key;
}
