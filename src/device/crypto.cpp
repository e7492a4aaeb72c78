/*
 * Wraps OpenSSL for digests, Base64, Ed25519 signatures, keys from words and encryption.
 * Operations that are expected to succeed throw through check(), while fromBase64, isSigned and
 * decrypt report bad input in their result. encrypt and decrypt share one layout: nonce, tag, then
 * the encrypted bytes.
 */
#include "device/crypto.h"

#include "object/object.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

namespace Crypto {

namespace {

// These lengths are part of the stored format: 12 + 16 = 28 bytes lie before the encrypted ones.
// With other values, what was encrypted earlier can't be read.
constexpr int nonceLength = 12;
constexpr int tagLength = 16;
constexpr std::size_t keyLength = 32;

const unsigned char* raw(std::string_view bytes) { return reinterpret_cast<const unsigned char*>(bytes.data()); }
unsigned char* raw(std::string& bytes) { return reinterpret_cast<unsigned char*>(bytes.data()); }

// Some OpenSSL calls return a negative number on failure, which would count as true here. For
// those the caller compares with 1 first.
void check(bool isDone, const char* action)
{
    if (!isDone)
        throw Error("Can't " + std::string(action));
}

// Turns a release function into a deleter type, so the pointers below free their objects on every
// way out, also when check() throws.
template <auto release>
struct Release {
    template <class T>
    void operator()(T* object) const
    {
        release(object);
    }
};
using Key = std::unique_ptr<EVP_PKEY, Release<EVP_PKEY_free>>;
using Digest = std::unique_ptr<EVP_MD_CTX, Release<EVP_MD_CTX_free>>;
using Cipher = std::unique_ptr<EVP_CIPHER_CTX, Release<EVP_CIPHER_CTX_free>>;

Key readPrivateKey(std::string_view bytes)
{
    // Ed25519 takes exactly 32 bytes; another length gives null, and so an Error.
    Key key(EVP_PKEY_new_raw_private_key(EVP_PKEY_ED25519, nullptr, raw(bytes), bytes.size()));
    check(key != nullptr, "read the private key");
    return key;
}

} // namespace

std::string sha256(std::string_view bytes)
{
    unsigned char digest[32];
    check(EVP_Digest(bytes.data(), bytes.size(), digest, nullptr, EVP_sha256(), nullptr), "make a digest");
    std::string text;
    for (const unsigned char byte : digest) {
        // The high half comes first: 0xA7 becomes "a7".
        text += "0123456789abcdef"[byte >> 4];
        text += "0123456789abcdef"[byte & 15];
    }
    return text;
}

std::string toBase64(std::string_view bytes)
{
    // Each started group of 3 bytes makes 4 characters: 4 bytes need 8, and 9 with the zero.
    // EVP_EncodeBlock returns the 8.
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0'); // The encoder writes a zero behind the text.
    text.resize(EVP_EncodeBlock(raw(text), raw(bytes), static_cast<int>(bytes.size())));
    return text;
}

std::optional<std::string> fromBase64(std::string_view text)
{
    const std::size_t length = text.find_last_not_of('=') + 1; // The length is 0 when there is nothing else.
    const std::size_t padding = text.size() - length;
    constexpr auto alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    // The decoder is more lenient than this, for instance with white space around the text, so the
    // alphabet is checked here. That also refuses a "=" in the middle. An empty text passes and
    // gives empty bytes.
    if (text.size() % 4 != 0 || padding > 2 || text.substr(0, length).find_first_not_of(alphabet) != text.npos)
        return std::nullopt;
    std::string bytes(text.size() / 4 * 3, '\0');
    EVP_DecodeBlock(raw(bytes), raw(text), static_cast<int>(text.size()));
    // The decoder counts padding as zero bytes. "TQ==" gives 3 bytes, of which the 2 for the
    // padding are cut off.
    bytes.resize(bytes.size() - padding);
    return bytes;
}

std::string randomBytes(int count)
{
    std::string bytes(count, '\0');
    check(RAND_bytes(raw(bytes), count) == 1, "get random bytes");
    return bytes;
}

std::string publicKey(std::string_view privateKey)
{
    std::string bytes(keyLength, '\0');
    std::size_t length = bytes.size();
    // `length` goes in as the room and comes out as the size. The temporary key lives until the
    // whole call has ended.
    check(EVP_PKEY_get_raw_public_key(readPrivateKey(privateKey).get(), raw(bytes), &length), "make a public key");
    return bytes;
}

std::string sign(std::string_view bytes, std::string_view privateKey)
{
    const Key key = readPrivateKey(privateKey);
    const Digest digest(EVP_MD_CTX_new());
    std::string signature(64, '\0');
    std::size_t length = signature.size();
    // Ed25519 does its own hashing, so no digest is named, and the message must be given in one
    // call.
    check(EVP_DigestSignInit(digest.get(), nullptr, nullptr, nullptr, key.get()) == 1
            && EVP_DigestSign(digest.get(), raw(signature), &length, raw(bytes), bytes.size()) == 1,
        "sign");
    return signature;
}

bool isSigned(std::string_view bytes, std::string_view signature, std::string_view publicKey)
{
    const Key key(EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, raw(publicKey), publicKey.size()));
    const Digest digest(EVP_MD_CTX_new());
    // A key of the wrong length is null and makes the answer false, not an Error. Only 1 means a
    // match; errors may be negative.
    return key && EVP_DigestVerifyInit(digest.get(), nullptr, nullptr, nullptr, key.get()) == 1
        && EVP_DigestVerify(digest.get(), raw(signature), signature.size(), raw(bytes), bytes.size()) == 1;
}

std::string keyFrom(std::string_view word, std::string_view name)
{
    // scrypt needs about 128 * rounds * blocks bytes, here 16 MiB, which must stay below
    // mostMemory. The name is the salt: the same word gives another key under another name.
    // Changing rounds or blocks changes every key.
    constexpr std::uint64_t rounds = 1 << 14, blocks = 8, mostMemory = 32 << 20;
    std::string key(keyLength, '\0');
    check(EVP_PBE_scrypt(word.data(), word.size(), raw(name), name.size(), rounds, blocks, 1, mostMemory, raw(key),
              key.size())
            == 1,
        "make a key");
    return key;
}

std::string encrypt(std::string_view bytes, std::string_view key, std::string_view name)
{
    // The cipher reads 32 bytes whatever the length of the string, so a shorter key would be read
    // past its end.
    check(key.size() == keyLength, "encrypt with a key of this length");
    // GCM must not use a nonce twice with the same key, so each call draws a new one.
    const std::string nonce = randomBytes(nonceLength);
    const Cipher cipher(EVP_CIPHER_CTX_new());
    std::string result(bytes.size(), '\0');
    std::string tag(tagLength, '\0');
    int length = 0;
    // The update without an output feeds in the name: it isn't stored, but the tag covers it. The
    // tag can only be fetched after the final step.
    check(EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, raw(key), raw(nonce))
            && EVP_EncryptUpdate(cipher.get(), nullptr, &length, raw(name), static_cast<int>(name.size()))
            && EVP_EncryptUpdate(cipher.get(), raw(result), &length, raw(bytes), static_cast<int>(bytes.size()))
            && EVP_EncryptFinal_ex(cipher.get(), raw(result) + length, &length)
            && EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, tagLength, raw(tag)),
        "encrypt");
    // 5 bytes become 12 + 16 + 5 = 33.
    return nonce + tag + result;
}

std::optional<std::string> decrypt(std::string_view bytes, std::string_view key, std::string_view name)
{
    // Exactly 28 bytes are valid: they are an encrypted empty string.
    if (bytes.size() < nonceLength + tagLength || key.size() != keyLength)
        return std::nullopt;
    std::string tag(bytes.substr(nonceLength, tagLength));
    const std::string_view rest = bytes.substr(nonceLength + tagLength);
    const Cipher cipher(EVP_CIPHER_CTX_new());
    std::string result(rest.size(), '\0');
    int length = 0;
    // The nonce is read from the front of `bytes`. The tag must be set before the final step,
    // which compares it; until that succeeds, `result` is unproven and must not be returned.
    if (EVP_DecryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, raw(key), raw(bytes))
        && EVP_DecryptUpdate(cipher.get(), nullptr, &length, raw(name), static_cast<int>(name.size()))
        && EVP_DecryptUpdate(cipher.get(), raw(result), &length, raw(rest), static_cast<int>(rest.size()))
        && EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, tagLength, raw(tag))
        && EVP_DecryptFinal_ex(cipher.get(), raw(result) + length, &length) > 0)
        return result;
    return std::nullopt;
}

} // namespace Crypto
