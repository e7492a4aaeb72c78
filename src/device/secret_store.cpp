#include "device/secret_store.h"

#include "device/crypto.h"

#include <sys/stat.h>

static constexpr int keyLength = 32;

SecretStore::SecretStore(Files& files, std::string folder, std::string keyFile)
    : m_files(files),
      m_folder(std::move(folder)),
      m_keyFile(std::move(keyFile))
{
}

std::string SecretStore::pathOf(std::string_view name) const { return m_folder + "/" + Crypto::sha256(name); }

std::optional<std::string> SecretStore::read(std::string_view name) const
{
    const auto key = m_files.read(m_keyFile);
    const auto bytes = m_files.read(pathOf(name));
    return key && bytes ? Crypto::decrypt(*bytes, *key, name) : std::nullopt;
}

void SecretStore::write(std::string_view name, std::optional<std::string_view> bytes)
{
    if (!bytes)
        return m_files.remove(pathOf(name));
    auto key = m_files.read(m_keyFile);
    if (!key || key->size() != keyLength)
        key = createKey();
    m_files.write(pathOf(name), Crypto::encrypt(*bytes, *key, name));
}

std::string SecretStore::createKey() const
{
    const std::string key = Crypto::randomBytes(keyLength);
    const mode_t usual = ::umask(077);
    try {
        m_files.write(m_keyFile, key);
    } catch (...) {
        ::umask(usual);
        throw;
    }
    ::umask(usual);
    return key;
}
