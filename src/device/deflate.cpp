/*
 * Packs and unpacks zlib streams in memory. Packing reserves the worst case at once; unpacking
 * doesn't know its size beforehand, so it grows the output step by step up to a limit.
 */
#include "device/deflate.h"

#include "object/object.h"

#include <algorithm>
#include <zlib.h>

std::string deflate(std::string_view bytes)
{
    // With this bound compress2 can't run out of room. It then sets `size` to the bytes it has
    // written.
    uLongf size = compressBound(bytes.size());
    std::string packed(size, '\0');
    compress2(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(bytes.data()),
        bytes.size(), Z_BEST_COMPRESSION);
    packed.resize(size);
    return packed;
}

std::string inflate(std::string_view packed, std::size_t most)
{
    struct Stream : z_stream {
        // inflateInit reads the allocator fields, so the stream is zeroed first.
        Stream() : z_stream() { inflateInit(this); }
        ~Stream() { inflateEnd(this); }
    } stream;
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(packed.data()));
    stream.avail_in = static_cast<uInt>(packed.size());
    std::string bytes;
    for (int result = Z_OK; result != Z_STREAM_END;) {
        if (bytes.size() >= most)
            throw Error("the packed data are too large");
        const std::size_t size = bytes.size();
        // 2000 packed bytes get room for 8000, then for 16000, but never for more than `most`.
        bytes.resize(std::min(most, std::max<std::size_t>({ 4096, packed.size() * 4, size * 2 })));
        stream.next_out = reinterpret_cast<Bytef*>(bytes.data() + size);
        stream.avail_out = static_cast<uInt>(std::min<std::size_t>(bytes.size() - size, 1u << 30));
        const uInt room = stream.avail_out;
        result = ::inflate(&stream, Z_NO_FLUSH);
        // Cuts off unused room, so the size counts real bytes and the next pass continues right
        // behind them.
        bytes.resize(size + room - stream.avail_out);
        // A stream that breaks off ends here too: without input or progress zlib returns
        // Z_BUF_ERROR.
        if (result != Z_OK && result != Z_STREAM_END)
            throw Error("the packed data are damaged");
    }
    return bytes;
}
