#pragma once

#include <string>
#include <sys/types.h>

// The sample's game server as a program of its own, on any free port.
class GameServer {
public:
    explicit GameServer(int cutAfter = 0); // messages; each line breaks after so many
    ~GameServer();
    GameServer(const GameServer&) = delete;

    std::string Address() const { return "127.0.0.1:" + port; }

private:
    pid_t process = -1;
    std::string port;
};
