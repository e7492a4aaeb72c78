// The commands that the server sends by itself.

#pragma once

enum CommandNumber { Heartbeat = 1, ApplicationHeartbeat = 2, Tables = 3, Dialog = 6, PlayerValues = 101, Mail = 500 };
