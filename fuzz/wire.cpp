// A stream from a peer, cut into pieces. What was read must come back the same after it was written and read again.

#include "object/class.h"
#include "wire/frames.h"
#include "wire/numbers.h"
#include "wire/tagged_values.h"

#include <cstdlib>

static void readPayload(std::string_view payload)
{
    TaggedReader reader(payload);
    while (!reader.isAtEnd()) {
        const Value value = reader.next();
        std::string once, twice;
        try {
            appendTagged(once, value);
        } catch (const DamagedData&) {
            std::abort();
        } catch (const Error&) { // Keys that a peer may send, but this side not.
            continue;
        }
        appendTagged(twice, TaggedReader(once).next());
        if (once != twice)
            std::abort();
    }
}

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, std::size_t size)
{
    std::string_view rest(reinterpret_cast<const char*>(data), size);
    if (rest.empty())
        return 0;
    const std::size_t piece = 1 + static_cast<unsigned char>(rest[0]);
    try {
        readPayload(rest.substr(1));
    } catch (const DamagedData&) {
    }
    FrameReader frames(2);
    try {
        for (rest.remove_prefix(1); !rest.empty(); rest.remove_prefix(std::min(piece, rest.size()))) {
            frames.add(rest.substr(0, piece));
            while (const auto frame = frames.next())
                readPayload(std::string_view(*frame).substr(2));
        }
    } catch (const DamagedData&) {
    }
    return 0;
}
