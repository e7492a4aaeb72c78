/*
 * Reads the options, starts the server and polls it from a single loop until a signal ends it. The
 * server lives inside the try block, so it is destroyed on the way out, and an exception from its
 * start or from polling ends the program with a message and code 1.
 */
#include "server/game_server.h"

#include <csignal>
#include <cstdlib>
#include <iostream>
#include <thread>

static constexpr const char* help
    = R"(server [--address 127.0.0.1] [--port 53000] [--http-port 53002] [--begin POINT] [FOLDER]

A game server for one machine or a home network. FOLDER keeps the accounts, and tells in its file "address" where the
server can be reached: port 0 takes one that is free. New accounts may begin later on the road: at a mission from 1101
to 1502, with the party that it is made for, or "rich", with some of everything.

Updates that the server offers lie in its folder "updates", listed in updates.json:

    { "SData_Tips": { "类型": "数据", "版本": 6, "内容": [] },
      "ViewClass_Shop": { "类型": "AS", "版本": 6, "文件": "ViewClass_Shop.as" } }
)";

// A type that a signal handler may write to; the loop in main looks at it between two polls.
static volatile std::sig_atomic_t isEnding = 0; // Players are saved then.

static std::string usualFolder()
{
    const char* data = std::getenv("XDG_DATA_HOME");
    const char* home = std::getenv("HOME");
    return (data ? std::string(data) : std::string(home ? home : ".") + "/.local/share") + "/game-server";
}

int main(int count, char** words)
{
    GameServer::Options options{ .folder = usualFolder(), .port = 53000, .httpPort = 53002 };
    std::string start = "new";
    for (int index = 1; index < count; ++index) {
        const std::string word = words[index];
        // An option at the very end gets an empty value, which atoi turns into port 0.
        const std::string next = index + 1 < count ? words[index + 1] : "";
        // Steps over the value, which would otherwise be taken for the folder in the next round.
        if (word == "--address" || word == "--port" || word == "--http-port" || word == "--begin")
            ++index;
        if (word == "--address") {
            options.address = next;
        } else if (word == "--port") {
            options.port = std::atoi(next.c_str());
        } else if (word == "--http-port") {
            options.httpPort = std::atoi(next.c_str());
        } else if (word == "--begin") {
            start = next;
        } else if (word.starts_with("-")) {
            std::cout << help;
            // Asking for help ends with code 0, an unknown option with 1.
            return word != "--help" && word != "-h";
        } else {
            options.folder = word;
        }
    }
    try {
        GameServer server(options);
        // Written once the server is up, because with port 0 the real ports are known only then.
        server.files.write(options.folder + "/address",
            options.address + ":" + std::to_string(server.port()) + ":" + std::to_string(server.httpPort()));
        server.accounts.beginAt(start);
        server.random.seed(std::random_device()());
        for (const int signal : { SIGINT, SIGTERM })
            std::signal(signal, [](int) { isEnding = 1; });
        while (!isEnding)
            if (!server.poll()) // A few milliseconds are less than a frame of the client.
                std::this_thread::sleep_for(std::chrono::milliseconds(3));
        // Stops at the first poll with nothing to do, and after 100 at the latest, so that a busy
        // client cannot hold up the end.
        for (int patience = 100; patience > 0 && server.poll(); --patience) // The game ended just now: its last words.
            ;
    } catch (const std::exception& error) {
        std::cerr << "server: " << error.what() << "\n";
        return 1;
    }
}
