#include "jpeg.h"

#include <cstdio>
#include <cstdlib>

#include <jpeglib.h>

std::string toJpeg(const Bitmap& bitmap)
{
    jpeg_compress_struct writer{};
    jpeg_error_mgr errors;
    writer.err = jpeg_std_error(&errors); // The usual handler ends the program on any error.
    jpeg_create_compress(&writer);
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    jpeg_mem_dest(&writer, &bytes, &size);
    writer.image_width = static_cast<JDIMENSION>(bitmap.width());
    writer.image_height = static_cast<JDIMENSION>(bitmap.height());
    writer.input_components = 3;
    writer.in_color_space = JCS_RGB;
    jpeg_set_defaults(&writer);
    jpeg_set_quality(&writer, 90, TRUE);
    jpeg_start_compress(&writer, TRUE);
    std::vector<unsigned char> row(std::size_t(bitmap.width()) * 3);
    for (int y = 0; y < bitmap.height(); ++y) {
        const unsigned char* from = bitmap.pixels.data() + std::size_t(y) * bitmap.width() * 4;
        for (std::size_t at = 0; at < row.size(); at += 3, from += 4)
            std::copy_n(from, 3, row.begin() + std::ptrdiff_t(at));
        JSAMPROW rows[] = { row.data() };
        jpeg_write_scanlines(&writer, rows, 1);
    }
    jpeg_finish_compress(&writer);
    std::string file(reinterpret_cast<char*>(bytes), size);
    jpeg_destroy_compress(&writer);
    std::free(bytes);
    return file;
}
