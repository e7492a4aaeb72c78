// A folder of this process that goes with the test.

#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <unistd.h>

struct TemporaryFolder {
    TemporaryFolder() { std::filesystem::create_directories(path); }
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;
    ~TemporaryFolder() { std::filesystem::remove_all(path); }

    const std::string path = testing::TempDir() + "device-test-" + std::to_string(::getpid());
};
