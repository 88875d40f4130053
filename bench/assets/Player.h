#pragma once

#include "support/ContentServer.h"
#include "support/TemporaryFolder.h"

#include <functional>

// A client with a project whose bundles lie on a server, but for those that `settings` of the project says to ship.
struct Player {
    const TemporaryFolder folder;
    std::unique_ptr<Engine::ContentServer> server;

    explicit Player(const std::function<void(const std::filesystem::path& assets)>& writeAssets,
                    const std::string& settings = R"("packaged": [])");
    ~Player();
};
