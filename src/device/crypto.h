// Digests, signatures and encryption. Keys and signatures are raw bytes.

#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Crypto {

std::string sha256(std::string_view bytes); // Hexadecimal, in lower case.
std::string toBase64(std::string_view bytes);
std::optional<std::string> fromBase64(std::string_view text); // Nothing for a damaged one.
std::string randomBytes(int count);

// Ed25519. Any 32 random bytes are a private key; signatures have 64 bytes.
std::string publicKey(std::string_view privateKey);
std::string sign(std::string_view bytes, std::string_view privateKey);
bool isSigned(std::string_view bytes, std::string_view signature, std::string_view publicKey);

// A key of 32 bytes from a word that people share. It takes a while, so that nobody tries all words.
std::string keyFrom(std::string_view word, std::string_view name);

// AES-256-GCM, with a key of 32 bytes. What was encrypted under one name can't pass for that of another.
std::string encrypt(std::string_view bytes, std::string_view key, std::string_view name);
std::optional<std::string> decrypt(std::string_view bytes, std::string_view key, std::string_view name);

} // namespace Crypto
