// Lets the player choose a file, with the desktop's own program for it.

#pragma once

#include "device/timers.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

class FileDialog {
public:
    FileDialog(Device&, const std::string& title, const std::vector<std::string>& patterns,
        const std::string& startFolder, std::function<void(std::optional<std::string> path)>);
    FileDialog(const FileDialog&) = delete;
    FileDialog& operator=(const FileDialog&) = delete;
    ~FileDialog() { close(); }

    bool isOpen() const { return m_process != 0; }

private:
    void poll(Device&);
    void close();

    std::function<void(std::optional<std::string> path)> m_callback;
    int m_process = 0;
    int m_output = -1;
    std::string m_path;
    Timer m_timer;
};
