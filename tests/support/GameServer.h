#pragma once

#include <string>
#include <sys/types.h>
#include <vector>

// A game server as a program of its own, on any free port.
class GameServer {
public:
    explicit GameServer(int cutAfter = 0);                 // the sample's; each line breaks after so many messages
    explicit GameServer(std::vector<std::string> command); // its first line tells the port: "port 7171"
    ~GameServer();
    GameServer(const GameServer&) = delete;

    std::string Port() const { return port; }
    std::string Address() const { return "127.0.0.1:" + port; }

private:
    pid_t process = -1;
    std::string port;
};
