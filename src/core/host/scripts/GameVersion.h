#pragma once

#include "core/host/scripts/ScriptManifest.h"

namespace Client {

// A version of the game is a list of scripts. It also names the two lists of the content that fits them, so nothing of two versions is ever
// mixed. A game plays one version from its start to its end.
// Each start begins with the package's scripts, which no update can break. They fetch the newest version, and then the game starts anew
// with the one that `Choose` finds best. So however bad a version is, the next one comes. Lists that developers fetch at their login, or
// that scripts put in the same place, are played instead of the package's: where a version has come from the content server, only while the
// developer tools are on.
struct GameVersion {
    static ScriptManifest Begin(Script::State& state); // the version of this start
    static bool GiveUp(bool lacksBundle);              // its scripts do not start; true if the package's may do better
    static void ForgetProcess();                       // the whole client ends

    static std::string GetManifest();    // the name of the list by which the client's own loaders find bundles, "AssetBundle-0123..."
    static std::string DevelopersPath(); // of the list that they have fetched; there may be none
    static bool IsForDevelopers();
    static std::set<std::string> FindSigned(Script::State& state); // SHA-256 of the script bundles of the package, and of developers

    // For the scripts. They name a version by its list of scripts.
    static std::string GetPlayed();
    static std::vector<std::string> GetKept();                 // the newest one that has come, and the last one that has brought a world
    static std::string GetContent(const std::string& scripts); // the list by which scripts open bundles; "" if it has to come (again)
    static bool IsWanted(const std::string& scripts);          // the author has signed it, and it isn't here as the newest one
    static void Take(const std::string& scripts);              // it has come, and is the newest
    static bool IsChosen();                                    // what is played stays: `Choose` has found it, or a developer
    static double BeginToWait();                               // for the newest one, so many seconds at most; once until the client ends
    static bool Choose(bool wasLongEnough);                    // counts this start; true if the game must start anew, with a better version
    static void EnterWorld();                                  // the player is in the world
    static bool GiveWay(bool hasNewest);                       // its world cannot be had; true if another version may have one
};

} // namespace Client
