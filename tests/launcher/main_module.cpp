#include "launcher/MainModule.h"

#include "assets/loaded_assets.h"
#include "device/crypto.h"
#include "object/bytes.h"
#include "object/serial.h"

// What stands before the module in its file has no meaning, and need not be of a kind that this program writes.
TEST_F(LoadedAssets, AMainModuleIsFoundBehindAnyFiller)
{
    const std::string key(32, 'k'), module = "the module", publisher = Crypto::toBase64(Crypto::publicKey(key));
    const std::string file = device.files().storage() + "/Main.so";
    const std::string content = serialize(make<Bytes>(module)) + Crypto::sign(module, key);
    for (const std::string& filler : { std::string("\0\3int1234", 9), std::string("\0\4byte1", 7),
             std::string("\0\3UTF\0\2ab", 9), std::string("\0\5other", 7) }) {
        device.files().write(file, filler + content);
        EXPECT_EQ(MainModule::read("Main", publisher), module) << filler;
    }
}
