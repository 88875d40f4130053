/*
 * Runs a `ContentServer` as a program: it prints the address once the server answers, then sleeps
 * while the server's own threads work, until a signal ends it.
 */
#include "support/ContentServer.h"

#include <cstdio>
#include <cstdlib>
#include <exception>
#include <unistd.h>

// contentserver FOLDER PORT: serves until it is ended.
int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr, "contentserver FOLDER PORT\n");
        return 2;
    }
    try {
        if (!std::filesystem::is_directory(arguments[1])) throw std::runtime_error("there is no folder " + std::string(arguments[1]));
        const Engine::ContentServer server(arguments[1], std::atoi(arguments[2]));
        std::printf("%s serves %s\n", server.Url().c_str(), arguments[1]);
        // The program sleeps from here on, so a reader at a pipe would otherwise wait for this
        // line in vain.
        std::fflush(stdout);
        while (true) pause();
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
