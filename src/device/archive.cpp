/*
 * Reads zip archives from memory with libzip. The constructor opens the bytes and adds up the
 * sizes that the entries declare, so an archive over the bounds is refused before anything is
 * unpacked. Afterwards read() holds each entry to its declared size.
 */
#include "device/archive.h"

#include "device/files.h"

#include <zip.h>

static FileError damaged() { return FileError("Can't read the archive: it is damaged", false); }

void Archive::Close::operator()(zip* archive) const { zip_discard(archive); }

Archive::Archive(std::string bytes) : m_bytes(std::move(bytes))
{
    if (m_bytes.empty()) // An archive without entries, to the library.
        throw damaged();
    // The 0 leaves the buffer with us: the library neither copies nor frees it. So m_bytes must
    // outlive m_zip, which the order of the members ensures.
    zip_source_t* source = zip_source_buffer_create(m_bytes.data(), m_bytes.size(), 0, nullptr);
    m_zip.reset(source ? zip_open_from_source(source, ZIP_RDONLY, nullptr) : nullptr);
    if (!m_zip) {
        // Only a successful open takes over the source.
        zip_source_free(source);
        throw damaged();
    }
    const zip_int64_t count = zip_get_num_entries(m_zip.get(), 0);
    std::size_t length = 0;
    // No entry adds more than `longest`, and the sum stops once it is over it. So it stays within
    // 2 GiB and can't overflow.
    for (zip_int64_t index = 0; index < count && count <= mostEntries && length <= longest; ++index) {
        zip_stat_t entry;
        if (zip_stat_index(m_zip.get(), index, 0, &entry) != 0 || entry.size > longest)
            throw damaged();
        length += entry.size;
    }
    if (count > mostEntries || length > longest)
        throw FileError("Can't read the archive: it is too large", false);
    m_size = static_cast<int>(count);
}

std::string Archive::name(int index) const
{
    const char* name = zip_get_name(m_zip.get(), index, 0);
    return name ? name : "";
}

std::string Archive::read(int index) const
{
    zip_stat_t entry;
    const std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> file(zip_fopen_index(m_zip.get(), index, 0), zip_fclose);
    if (!file || zip_stat_index(m_zip.get(), index, 0, &entry) != 0)
        throw damaged();
    std::string bytes(entry.size + 1, '\0'); // One byte more: the check sum is compared when the end is read.
    std::size_t length = 0;
    zip_int64_t count = 0;
    // An entry that yields more than it declares fills the spare byte and fails the length test.
    while ((count = zip_fread(file.get(), bytes.data() + length, bytes.size() - length)) > 0)
        length += count;
    if (count < 0 || length != entry.size)
        throw damaged();
    bytes.resize(length);
    return bytes;
}
