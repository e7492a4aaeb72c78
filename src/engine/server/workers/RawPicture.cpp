#include "engine/server/workers/RawPicture.h"

#include "object/object.h"

#include <algorithm>
#include <csetjmp>
#include <cstdio>
#include <cstring>
#include <vector>

#include <jpeglib.h>
#include <png.h>

extern "C" {
#include <JXRGlue.h> // Last, since it defines short names.
}
#undef min
#undef max

std::optional<RawPicture> RawPicture::read(std::string_view bytes)
{
    const auto number = [&](std::size_t place) {
        std::uint32_t value = 0;
        for (std::size_t index = place; index < place + 4; ++index)
            value = value << 8 | static_cast<unsigned char>(bytes[index]);
        return value;
    };
    if (bytes.size() < 8)
        return std::nullopt;
    const std::uint64_t width = number(0), height = number(4), most = 1 << 16;
    if (width == 0 || height == 0 || width > most || height > most || width * height * 4 > bytes.size() - 8)
        return std::nullopt;
    return RawPicture{ number(0), number(4), reinterpret_cast<const unsigned char*>(bytes.data()) + 8 };
}

// PNG and JPEG. Their libraries report errors by a jump, which must not leave the scope of anything with a destructor.

namespace {

struct PngWriter {
    PngWriter()
    {
        file = png_create_write_struct(
            PNG_LIBPNG_VER_STRING, this,
            [](png_structp file, png_const_charp reason) {
                auto* const self = static_cast<PngWriter*>(png_get_error_ptr(file));
                self->reason = reason;
                std::longjmp(self->onError, 1);
            },
            [](png_structp, png_const_charp) {});
        info = png_create_info_struct(file);
    }
    ~PngWriter() { png_destroy_write_struct(&file, &info); }

    png_structp file;
    png_infop info;
    std::jmp_buf onError;
    const char* reason = "";
    std::string bytes;
};

struct JpegWriter : jpeg_compress_struct {
    JpegWriter()
    {
        err = jpeg_std_error(&m_errors);
        m_errors.error_exit = [](j_common_ptr writer) {
            auto* const self = static_cast<JpegWriter*>(reinterpret_cast<jpeg_compress_struct*>(writer));
            writer->err->format_message(writer, self->reason);
            std::longjmp(self->onError, 1);
        };
        jpeg_create_compress(this);
        jpeg_mem_dest(this, &bytes, &size);
    }
    ~JpegWriter()
    {
        jpeg_destroy_compress(this);
        std::free(bytes);
    }

    std::jmp_buf onError;
    char reason[JMSG_LENGTH_MAX] = {};
    unsigned char* bytes = nullptr;
    unsigned long size = 0;

private:
    jpeg_error_mgr m_errors;
};

} // namespace

std::string RawPicture::toPng(bool isSmall, const IsWanted& isWanted) const
{
    PngWriter writer;
    if (setjmp(writer.onError))
        throw Error(writer.reason);
    png_set_write_fn(
        writer.file, &writer.bytes,
        [](png_structp file, png_bytep bytes, std::size_t size) {
            static_cast<std::string*>(png_get_io_ptr(file))->append(reinterpret_cast<const char*>(bytes), size);
        },
        nullptr);
    png_set_IHDR(writer.file, writer.info, width, height, 8, PNG_COLOR_TYPE_RGB_ALPHA, PNG_INTERLACE_NONE,
        PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    png_set_compression_level(writer.file, isSmall ? 9 : 1);
    if (!isSmall)
        png_set_filter(writer.file, PNG_FILTER_TYPE_BASE, PNG_FILTER_SUB);
    png_write_info(writer.file, writer.info);
    png_set_swap_alpha(writer.file);
    for (std::uint32_t y = 0; y < height; ++y) {
        if (!isWanted())
            return "";
        png_write_row(writer.file, row(y));
    }
    png_write_end(writer.file, nullptr);
    return std::move(writer.bytes);
}

std::string RawPicture::toJpeg(int quality, const IsWanted& isWanted) const
{
    JpegWriter writer;
    if (setjmp(writer.onError))
        throw Error(writer.reason);
    writer.image_width = width;
    writer.image_height = height;
    writer.input_components = 4;
    writer.in_color_space = JCS_EXT_XRGB;
    jpeg_set_defaults(&writer);
    jpeg_set_quality(&writer, quality, TRUE);
    jpeg_start_compress(&writer, TRUE);
    for (std::uint32_t y = 0; y < height; ++y) {
        if (!isWanted())
            return "";
        JSAMPROW line = const_cast<JSAMPROW>(row(y));
        jpeg_write_scanlines(&writer, &line, 1);
    }
    jpeg_finish_compress(&writer);
    return { reinterpret_cast<const char*>(writer.bytes), writer.size };
}

// JPEG XR

namespace {

struct JxrStream : WMPStream {
    JxrStream() : WMPStream()
    {
        Close = [](WMPStream**) -> ERR { return WMP_errSuccess; };
        EOS = [](WMPStream* stream) -> Bool { return of(stream).place >= of(stream).bytes.size(); };
        Read = [](WMPStream* stream, void* into, std::size_t size) -> ERR {
            JxrStream& self = of(stream);
            if (size > self.bytes.size() || self.place > self.bytes.size() - size)
                return WMP_errBufferOverflow;
            std::memcpy(into, self.bytes.data() + self.place, size);
            self.place += size;
            return WMP_errSuccess;
        };
        Write = [](WMPStream* stream, const void* from, std::size_t size) -> ERR {
            JxrStream& self = of(stream);
            self.bytes.resize(std::max(self.bytes.size(), self.place + size));
            std::memcpy(self.bytes.data() + self.place, from, size);
            self.place += size;
            return WMP_errSuccess;
        };
        SetPos = [](WMPStream* stream, std::size_t place) -> ERR {
            of(stream).place = place;
            return WMP_errSuccess;
        };
        GetPos = [](WMPStream* stream, std::size_t* place) -> ERR {
            *place = of(stream).place;
            return WMP_errSuccess;
        };
    }
    static JxrStream& of(WMPStream* stream) { return *static_cast<JxrStream*>(stream); }

    std::string bytes;
    std::size_t place = 0;
};

struct JxrWriter {
    JxrWriter()
    {
        check(PKCreateCodecFactory(&factory, WMP_SDK_VERSION));
        check(factory->CreateCodec(&IID_PKImageWmpEncode, reinterpret_cast<void**>(&encoder)));
    }
    ~JxrWriter()
    {
        if (encoder)
            encoder->Release(&encoder);
        if (factory)
            factory->Release(&factory);
    }
    static void check(ERR result)
    {
        if (result != WMP_errSuccess)
            throw Error("JPEG XR: " + std::to_string(result));
    }

    PKCodecFactory* factory = nullptr;
    PKImageEncode* encoder = nullptr;
};

} // namespace

std::string RawPicture::toJpegXr(int quantisation, const IsWanted& isWanted) const
{
    constexpr std::uint32_t bandHeight = 16;
    JxrStream file, alpha;
    JxrWriter writer;
    CWMIStrCodecParam settings{};
    settings.cfColorFormat = YUV_444;
    settings.bdBitDepth = BD_LONG;
    settings.bfBitstreamFormat = SPATIAL;
    settings.olOverlap = OL_ONE;
    settings.sbSubband = SB_ALL;
    settings.uAlphaMode = 2; // A plane of its own.
    settings.uiDefaultQPIndex = static_cast<U8>(std::clamp(quantisation, 1, 255));
    settings.uiDefaultQPIndexAlpha = 1;
    writer.check(writer.encoder->Initialize(writer.encoder, &file, &settings, sizeof settings));
    writer.check(writer.encoder->SetPixelFormat(writer.encoder, GUID_PKPixelFormat32bppBGRA));
    writer.check(writer.encoder->SetSize(writer.encoder, static_cast<I32>(width), static_cast<I32>(height)));
    writer.check(writer.encoder->SetResolution(writer.encoder, 96, 96));
    writer.check(writer.encoder->WritePixelsBandedBegin(writer.encoder, &alpha));
    std::vector<unsigned char> band(std::size_t(bandHeight) * width * 4);
    bool isComplete = true;
    for (std::uint32_t y = 0; y < height; y += bandHeight) {
        const std::uint32_t rows = std::min(bandHeight, height - y);
        // The encoder can't end before the last row. Empty ones take it there quickly.
        isComplete = isComplete && isWanted();
        for (std::size_t at = 0; at < std::size_t(rows) * width * 4; ++at)
            band[at] = isComplete ? row(y)[at ^ 3] : 0; // Blue comes first.
        writer.check(
            writer.encoder->WritePixelsBanded(writer.encoder, rows, band.data(), width * 4, y + bandHeight >= height));
    }
    writer.check(writer.encoder->WritePixelsBandedEnd(writer.encoder));
    return isComplete ? std::move(file.bytes) : "";
}
