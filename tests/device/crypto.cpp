#include "device/crypto.h"

#include <gtest/gtest.h>

using namespace Crypto;

static std::string fromHex(std::string_view text)
{
    std::string bytes;
    for (std::size_t index = 0; index < text.size(); index += 2)
        bytes += static_cast<char>(std::stoi(std::string(text.substr(index, 2)), nullptr, 16));
    return bytes;
}

TEST(Crypto, MakesDigests)
{
    EXPECT_EQ(sha256(""), "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855");
    EXPECT_EQ(sha256("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
}

TEST(Crypto, WritesAndReadsBase64)
{
    const std::pair<std::string, std::string> cases[]
        = { { "", "" }, { "f", "Zg==" }, { "fo", "Zm8=" }, { "foo", "Zm9v" }, { "\xFF\xEF\xBE", "/+++" } };
    for (const auto& [bytes, text] : cases) {
        EXPECT_EQ(toBase64(bytes), text);
        EXPECT_EQ(fromBase64(text), bytes);
    }
    for (const char* damaged : { "Zg", "Zg=", "Z===", "====", "Zm=v", "Zm9v ", "Zm9\n", "Zm-v" })
        EXPECT_FALSE(fromBase64(damaged)) << damaged;
}

TEST(Crypto, SignsAndChecks)
{
    // The second example of RFC 8032.
    const std::string key = fromHex("4ccd089b28ff96da9db6c346ec114e0f5b8a319f35aba624da8cf6ed4fb8a6fb");
    const std::string published = fromHex("3d4017c3e843895a92b70aa74d1b7ebc9c982ccf2ec4968cc0cd55f12af4660c");
    const std::string signature = fromHex("92a009a9f0d4cab8720e820b5f642540a2b27b5416503f8fb3762223ebdb69da"
                                          "085ac1e43e15996e458f3613d0f11d8c387b2eaeb4302aeeb00d291612bb0c00");
    EXPECT_EQ(publicKey(key), published);
    EXPECT_EQ(sign("\x72", key), signature);
    EXPECT_TRUE(isSigned("\x72", signature, published));
    EXPECT_FALSE(isSigned("\x73", signature, published));
    EXPECT_FALSE(isSigned("\x72", signature, publicKey(randomBytes(32))));
    EXPECT_FALSE(isSigned("\x72", "", published));
    EXPECT_FALSE(isSigned("\x72", signature, ""));
}

TEST(Crypto, EncryptsUnderAName)
{
    const std::string key = randomBytes(32);
    const std::string closed = encrypt("secret", key, "a");
    EXPECT_NE(closed, encrypt("secret", key, "a"));
    EXPECT_EQ(decrypt(closed, key, "a"), "secret");
    EXPECT_FALSE(decrypt(closed, key, "b"));
    EXPECT_FALSE(decrypt(closed, randomBytes(32), "a"));
    EXPECT_FALSE(decrypt(closed.substr(0, closed.size() - 1), key, "a"));
    EXPECT_FALSE(decrypt("", key, "a"));
}
