#pragma once

#include "builder/ProjectFolder.h"
#include "core/host/GameRoot.h"

// A game of a few scripts in a folder of its own, built, started and played as any other. Its scripts tell the test what they do with
// `note("...")`.
struct GameTest : ProjectFolder {
    std::vector<std::string> settings; // "name=value"
    const std::filesystem::path data = folder / "data";

    GameTest();
    ~GameTest() override { End(); }

    void WriteScript(const std::string& path, const std::string& text) { Write("assets/Game/Lua/" + path, text); }
    void WriteStartUp(const std::string& text); // it knows `note`
    void Start();                               // builds it first
    void End();
    static void Frames(int count);
    static bool Until(const std::function<bool()>& condition); // plays on, with time for servers and other threads
    void Run(const std::string& script) const;                 // in the game's script state

    static std::string Notes();                                    // since the last call, with blanks between them
    static std::vector<std::string> Errors();                      // since the last call, without the script functions that are missing
    static std::vector<std::string> Log(const std::string& start); // all messages that begin so

    // What the server hands out for the project as it is now becomes the player's download.
    void Download();
    std::filesystem::path Downloaded(const std::string& start) const; // the first such file below "LuaAssetBundle"

private:
    bool isRunning = false;
};
