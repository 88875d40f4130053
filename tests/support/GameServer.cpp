/*
 * Starts a game server as a child process with its standard output on a pipe, learns the port from
 * the first line there, and ends and reaps the child in the destructor.
 */
#include "support/GameServer.h"

#include <csignal>
#include <cstdio>
#include <fcntl.h>
#include <stdexcept>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

static std::vector<std::string> SampleServer(int cutAfter) {
    std::vector<std::string> command = {"luajit", "sample/server/game.lua", "--port", "0"};
    if (cutAfter) command.insert(command.end(), {"--cut", std::to_string(cutAfter)});
    return command;
}

GameServer::GameServer(int cutAfter) : GameServer(SampleServer(cutAfter)) {}

GameServer::GameServer(std::vector<std::string> command) {
    std::vector<char*> arguments;
    for (std::string& argument : command) arguments.push_back(argument.data());
    arguments.push_back(nullptr);
    int output[2];
    // Both ends close in the started program; the copy that `dup2` makes doesn't, so standard
    // output stays.
    if (pipe2(output, O_CLOEXEC) != 0) throw std::runtime_error("no pipe to the game server");
    process = fork();
    if (process == 0) {
        prctl(PR_SET_PDEATHSIG, SIGTERM); // it must not outlive a test that crashes
        dup2(output[1], STDOUT_FILENO);
        execvp(arguments[0], arguments.data());
        // Reached only if the program can't be started. The parent then reads the end of the pipe
        // and throws.
        _exit(127);
    }
    // While the parent held this end open, its read would never see that the child is gone.
    close(output[1]);
    char line[64] = {}, number[16] = {};
    const ssize_t size = read(output[0], line, sizeof line - 1);
    close(output[0]);
    if (size <= 0 || std::sscanf(line, "port %15[0-9]", number) != 1) throw std::runtime_error("the game server doesn't start");
    port = number;
}

GameServer::~GameServer() {
    kill(process, SIGTERM);
    waitpid(process, nullptr, 0);
}
