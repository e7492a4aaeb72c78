// All players. Each has a file that is written whole before the client hears of a change.

#pragma once

#include "device/local_files.h"
#include "server/player.h"

#include <filesystem>
#include <map>
#include <memory>

class Accounts {
public:
    Accounts(const LocalFiles& files, const std::function<void(std::string_view)>& log); // Reads all players.

    // A guest who has taken a name of his own keeps the former login, too, until he has used the new one: his device
    // may not have heard of it.
    Player* find(const std::string& account) const;
    Player* logIn(const std::string& account, const std::string& password); // Null also for a wrong password.
    Player* find(int uid) const;
    // Whether the name, which nobody has, may be that of an account whose file can't be read now. Tries to read it
    // first.
    bool isUnread(const std::string& account);
    Player& create(const std::string& account, const std::string& password); // The name must be free. Not saved yet.
    void rename(Player&, const std::string& account, const std::string& password);
    void save(const Player&);

    // Begins the road of new accounts at "new"; "rich", with some of everything; or a mission from 1101 on, with
    // the party that it is made for. Throws for anything else.
    void beginAt(const std::string& point);

private:
    void readAll();
    void read(const std::string& file);

    const LocalFiles& m_files;
    const std::function<void(std::string_view)>& m_log;
    std::string m_folder;
    std::vector<std::filesystem::path> m_unread; // Files of accounts that could not be read yet.
    std::map<std::string, std::unique_ptr<Player>, std::less<>> m_players;
    int m_lastID = 10000;
    std::string m_start = "new";
};
