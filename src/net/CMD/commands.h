// The commands of the game server, each named by its number. Most tell apart what they ask for by "操作".

#pragma once

#include "net/Net_SocketCMD.h"

class CMD001 final : public Net_SocketCMD { // The socket's heartbeat, which it answers itself.
public:
    void construct() { Net_SocketCMD::construct(0, false, false); }
};
template <>
Class& classOf<CMD001>();

#define FOR_EACH_COMMAND(DO)                                                                  \
    DO(CMD002) /* The server asks whether the game still runs. */                             \
    DO(CMD003) /* The server replaces tables. */                                              \
    DO(CMD006) /* The server opens a dialog. */                                               \
    DO(CMD011) /* Updates, before the login. */                                               \
    DO(CMD012) /* The server announces something. */                                          \
    DO(CMD100) /* Login, guest login and registration. */                                     \
    DO(CMD101) /* Values of the player: the server's changes, and what the client changes. */ \
    DO(CMD102) /* Tavern */                                                                   \
    DO(CMD103) /* What heroes wear */                                                         \
    DO(CMD104) /* Bag */                                                                      \
    DO(CMD105) /* Item shop */                                                                \
    DO(CMD106) /* Dungeon and fight */                                                        \
    DO(CMD107) /* Formation */                                                                \
    DO(CMD108) /* Other players in the town */                                                \
    DO(CMD109) /* Storage */                                                                  \
    DO(CMD110) /* Tasks */                                                                    \
    DO(CMD111) /* State of the team in a dungeon */                                           \
    DO(CMD112) /* Gem creation */                                                             \
    DO(CMD113) /* Gems of heroes */                                                           \
    DO(CMD114) /* Skills of heroes */                                                         \
    DO(CMD115) /* Dismissal of heroes */                                                      \
    DO(CMD116) /* Training */                                                                 \
    DO(CMD117) /* What is known of a dungeon */                                               \
    DO(CMD118) /* Money shop */                                                               \
    DO(CMD119) /* Hospital */                                                                 \
    DO(CMD120) /* Progress of the tutorial */                                                 \
    DO(CMD121) /* The screen that the player enters or leaves. */                             \
    DO(CMD122) /* A thing from the bag, used on a hero */                                     \
    DO(CMD125) /* A thing, used by itself */                                                  \
    DO(CMD126) /* The gift for a dungeon */                                                   \
    DO(CMD127) /* The gift for a login */                                                     \
    DO(CMD128) /* Logout */                                                                   \
    DO(CMD129) /* Achievements */                                                             \
    DO(CMD130) /* Marks of new things */                                                      \
    DO(CMD131) /* Phone and account of a guest */                                             \
    DO(CMD132) /* Gift packs */                                                               \
    DO(CMD134) /* How many of a thing there are */                                            \
    DO(CMD500) /* Mail */

#define DECLARE_COMMAND(NAME)                   \
    class NAME final : public Net_SocketCMD { }; \
    template <>                                 \
    Class& classOf<NAME>();
FOR_EACH_COMMAND(DECLARE_COMMAND)
#undef DECLARE_COMMAND
