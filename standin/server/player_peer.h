// A game client: its requests, their answers, and what the server tells it unasked.

#pragma once

#include "server/peer.h"
#include "server/player.h"
#include "wire/frames.h"

class GameServer;
class Request;

class PlayerPeer final : public Peer {
public:
    PlayerPeer(asio::ip::tcp::socket socket, GameServer& server) : Peer(std::move(socket)), m_server(server) { }
    ~PlayerPeer() override { leave(); }

    void push(int command, const Value& = undefined);
    void pushChanges(); // Pushes the player's changes, to each client that may be his.
    void sendAway(); // Tells the client that its player has logged in elsewhere, and ends the connection.
    void leave(); // Saves the player, who is no longer there.
    void beat(); // Hangs up on a client that no longer answers.

    // The client's player, from the login on. Another client may have the same: who connects again may count from an
    // older login, and only its next request tells which of them has to go.
    Player* player = nullptr;

private:
    void take(std::string_view bytes) override;
    void answer(Request&);
    void run(Request&);

    GameServer& m_server;
    FrameReader m_frames{ 6 };
    int m_unanswered = 0; // The number of heartbeats without an answer.
};
