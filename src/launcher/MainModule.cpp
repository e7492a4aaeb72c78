/*
 * Writes a main module to the storage directory and reads it back. write() joins filler,
 * serialized module and signature without checking them; read() takes the signature off the end,
 * skips the filler, unpacks the module and returns it only if the signature fits the publisher's
 * key. pathOf() serves both, so they agree on the place, and throws for a name that has none in
 * the directory.
 */
#include "launcher/MainModule.h"

#include "device/crypto.h"
#include "device/device.h"
#include "object/bytes.h"
#include "object/random.h"
#include "object/serial.h"
#include "wire/numbers.h"

// The stored file holds a filler of random length, the module and its signature, so that none changes without the
// other.

static constexpr std::size_t signatureLength = 64;

static std::string pathOf(const Text& name)
{
    const std::optional<std::string> path
        = Files::inside(Device::current().files().storage(), (name + MainModule::ending).view());
    if (!path)
        throw Error("no place in the storage directory: " + name.string());
    return *path;
}

// The length has two bytes, which allows 65535. The longest text given here, 1000 units of at most
// three bytes in UTF-8, stays well below.
static std::string lengthAndText(const Text& text)
{
    std::string bytes;
    appendNumber(bytes, static_cast<std::uint16_t>(text.view().size()));
    return bytes.append(text.view());
}

static std::string makeFiller()
{
    // The draw that picks the kind also gives the value: 0.25 becomes the byte 25, and below, 0.5
    // becomes the number 25000.
    if (const double random = Random::next(); random < 0.3333)
        return lengthAndText("byte") + static_cast<char>(random * 100);
    if (const double random = Random::next(); random < 0.6666) {
        std::string filler = lengthAndText("int");
        appendNumber(filler, static_cast<std::int32_t>(random * 50000));
        return filler;
    }
    std::u16string text = u"M";
    while (text.size() < 1000 && Random::next() > 0.5)
        text += static_cast<char16_t>(Random::next() * 10000);
    return lengthAndText("UTF") + lengthAndText(Text::fromUnits(text));
}

static std::string_view takeText(std::string_view& bytes)
{
    const std::size_t length = takeNumber<std::uint16_t>(bytes);
    return takeBytes(bytes, length);
}

// Must match makeFiller(): after the kind comes one byte, four bytes or a second text with its
// length. For an unknown kind nothing more is skipped.
static void skipFiller(std::string_view& bytes)
{
    const std::string_view kind = takeText(bytes);
    if (kind == "UTF")
        takeText(bytes);
    else
        takeBytes(bytes, kind == "byte" ? 1 : kind == "int" ? 4 : 0);
}

void MainModule::write(const Text& name, std::string_view module, std::string_view signature)
{
    std::string file = makeFiller() + serialize(make<Bytes>(std::string(module)));
    Device::current().files().write(pathOf(name), file.append(signature));
}

std::optional<std::string> MainModule::read(const Text& name, std::string_view publisherKey)
{
    const std::optional<std::string> file = Device::current().files().read(pathOf(name));
    // With a shorter file the subtraction below would wrap round.
    if (!file || file->size() < signatureLength)
        return std::nullopt;
    std::string_view rest = *file;
    const std::string_view signature = rest.substr(rest.size() - signatureLength);
    rest.remove_suffix(signatureLength);
    try {
        skipFiller(rest);
        const Ref<Bytes> module = deserialize(rest).to<Ref<Bytes>>();
        const std::optional<std::string> key = Crypto::fromBase64(publisherKey);
        // The signature is over the module's bytes alone, so the filler may differ from one write
        // to the next.
        if (module && key && !key->empty() && Crypto::isSigned(module->data, signature, *key))
            return std::move(module->data);
    } catch (const Error&) {
    }
    return std::nullopt;
}
