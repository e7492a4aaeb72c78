#include "device/sdl/file_dialog.h"

#include "device/device.h"

#include <cerrno>
#include <csignal>
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

FileDialog::FileDialog(Device& device, const std::string& title, const std::vector<std::string>& patterns,
    const std::string& startFolder, std::function<void(std::optional<std::string> path)> callback)
    : m_callback(std::move(callback))
{
    std::vector<std::string> words = { "zenity", "--file-selection", "--title=" + title };
    if (!startFolder.empty())
        words.push_back("--filename=" + startFolder + "/");
    if (!patterns.empty()) {
        words.push_back("--file-filter=");
        for (const std::string& pattern : patterns)
            words.back() += pattern + " ";
    }
    std::vector<char*> arguments;
    for (std::string& word : words)
        arguments.push_back(word.data());
    arguments.push_back(nullptr);

    int ends[2];
    if (::pipe2(ends, O_CLOEXEC) != 0)
        throw Error("Can't ask for a file");
    m_output = ends[0];
    ::fcntl(m_output, F_SETFL, O_NONBLOCK);
    posix_spawn_file_actions_t actions;
    ::posix_spawn_file_actions_init(&actions);
    ::posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
    const int error = ::posix_spawnp(&m_process, words.front().c_str(), &actions, nullptr, arguments.data(), environ);
    ::posix_spawn_file_actions_destroy(&actions);
    ::close(ends[1]);
    if (error != 0) {
        m_process = 0;
        ::close(m_output);
        throw Error("Can't ask for a file: zenity is not installed");
    }
    m_timer = device.every(100, [this, &device] { poll(device); });
}

void FileDialog::poll(Device& device)
{
    char part[4096];
    ssize_t length = 0;
    while ((length = ::read(m_output, part, sizeof part)) > 0)
        m_path.append(part, length);
    if (length < 0 && (errno == EAGAIN || errno == EINTR))
        return;
    close();
    // The dialog prints one line, or none.
    device.tell(std::exchange(m_callback, nullptr),
        m_path.empty() ? std::nullopt : std::optional(m_path.substr(0, m_path.find('\n'))));
}

void FileDialog::close()
{
    m_timer.stop();
    if (!isOpen())
        return;
    ::close(m_output);
    ::kill(m_process, SIGTERM);
    ::waitpid(std::exchange(m_process, 0), nullptr, 0);
}
