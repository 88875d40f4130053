#pragma once

#include "core/host/scripts/ScriptManifest.h"

namespace Client {

// A version of the game is a list of scripts. It also names the two lists of the content that fits them, so nothing of two versions is ever
// mixed. A game plays one version from its start to its end:
//     the newest      the last one that has come, unless its starts have failed
//     the former one  which comes back if the newest fails before it has proved itself
//     the packaged    if there is no other
// The last line of a downloaded list notes how many starts in a row have ended badly and how many well. A start counts as a bad one from
// before the first script, until somebody says otherwise. Lists that developers fetch at their login have no such line, and always count.
struct GameVersion {
    static ScriptManifest Begin(Script::State& state); // chooses the version
    static void HaveScriptsStarted();                  // so a newer version can come, if this one fails later
    static bool GiveUp(bool lacksBundle);              // its scripts do not start; false if there is nothing better
    static void End();                                 // in good order; it may go on, as phones end games that sleep without a word
    static void GoOn();

    static std::string NewestPath(); // of the downloaded lists; there may be none
    static std::string FormerPath();
    static std::string GetManifest(); // the name of the list by which the client's own loaders find bundles, "AssetBundle-0123..."
    static bool IsForDevelopers();
    static std::set<std::string> FindSigned(Script::State& state); // SHA-256 of all script bundles in the packaged list, and in the newest

    // For the scripts, which fetch newer versions. A version's text is its list of scripts, then that by which scripts open bundles.
    static std::string GetPlayed();
    static std::string GetFormer();                // "": the one that is played has proved itself
    static bool IsWanted(const std::string& list); // of scripts: it is signed, not older than the package, another one, and hasn't failed
    static bool Take(const std::string& list);     // the next start plays it, as all is here that it needs; false if the disk is full, say
    static void ExpectWorld();                     // everything is here that the player needs to come into the world
    static void EnterWorld();                      // he is there
    static void Prove();                           // and has been there for a while
    static void GoBack(bool isForGood);            // the world cannot come, so the next start plays the former one
    static void Forgive();                         // nor can the former one's: the one that has failed may try again
};

} // namespace Client
