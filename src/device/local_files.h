// Files of the machine. Work in the background is done in the order in which it was asked for.

#pragma once

#include "device/background.h"
#include "device/files.h"

class LocalFiles : public Files {
public:
    LocalFiles(std::string package, std::string storage); // `package`: if empty, the one beside the program.

    std::string package() const override { return m_package; }
    std::string storage() const override { return m_storage; }

    bool exists(const std::string& path) const override;
    std::optional<std::string> read(const std::string& path) const override;
    void write(const std::string& path, std::string_view bytes) override;
    void remove(const std::string& path) override;
    void move(const std::string& from, const std::string& to) override;
    std::vector<std::string> list(const std::string& directory) const override;

    void readLater(std::string path, std::function<void(std::optional<std::string>)>) override;
    void writeLater(std::string path, std::string bytes, std::function<void(std::optional<FileError>)>) override;
    void unpackLater(std::string archive, std::string folder, std::function<void(double share)> onProgress,
        std::function<void(std::optional<FileError>)>) override;
    void poll() override;
    void wait() { m_background.wait(); } // Waits for the work in the background.

    // For other threads.
    static std::optional<std::string> readWhole(const std::string& path);
    static void writeWhole(const std::string& path, std::string_view bytes); // Throws a FileError.

protected:
    virtual void save(const std::string& path, std::string_view bytes) const; // Runs on either thread.

private:
    struct Unpacking;

    std::string m_package;
    std::string m_storage;
    Background m_background;
};
