// Archives for tests.

#pragma once

#include <gtest/gtest.h>

#include <string>
#include <vector>
#include <zip.h>

// A zip archive of names and what they hold.
inline std::string zipped(const std::vector<std::pair<std::string, std::string>>& files)
{
    zip_source_t* source = zip_source_buffer_create(nullptr, 0, 0, nullptr);
    zip_source_keep(source);
    zip_t* archive = zip_open_from_source(source, ZIP_TRUNCATE, nullptr);
    for (const auto& [name, bytes] : files)
        if (name.ends_with('/'))
            zip_dir_add(archive, name.c_str(), ZIP_FL_ENC_UTF_8);
        else
            zip_file_add(
                archive, name.c_str(), zip_source_buffer(archive, bytes.data(), bytes.size(), 0), ZIP_FL_ENC_UTF_8);
    EXPECT_EQ(zip_close(archive), 0);
    zip_source_open(source);
    std::string result(1 << 20, '\0');
    result.resize(zip_source_read(source, result.data(), result.size()));
    zip_source_close(source);
    zip_source_free(source);
    return result;
}
