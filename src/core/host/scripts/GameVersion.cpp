#include "core/host/scripts/GameVersion.h"

#include "core/files/DataFolder.h"
#include "core/files/StreamingAssets.h"
#include "core/host/DeveloperLayer.h"
#include "core/host/encryption/EncryptMgr.h"
#include "engine/data/Digest.h"
#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "engine/object/text/Format.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debug.h"
#include "script/State.h"

#include <algorithm>
#include <fstream>

namespace Client {

namespace fs = std::filesystem;
using Origin = ScriptManifest::Origin;

namespace {

constexpr int enough = 3; // starts in a row for a verdict

void Delete(const std::string& path, const std::string& why) {
    std::error_code failure; // if it stays, the next start finds the same
    if (fs::remove(path, failure) || failure) Debug::LogError("[GameVersion]" + path + " does not count and is deleted: " + why);
}

// The name of the file with this list of content, "AssetBundle.lua-0123...". Empty if the version doesn't say.
std::string ContentFile(const std::string& list, const std::string& name) {
    const std::string mark = "[\"" + name + "\"] = { hash = \"";
    const size_t start = list.find(mark);
    return start == list.npos ? "" : name + "-" + list.substr(start + mark.size(), 32);
}

std::string InScriptCache(const std::string& name) { return ScriptManifest::CacheFolder() + "/" + EncryptMgr::GetEncryptPath(name); }
std::string InCache(const std::string& contentFile) { return Application::GetPersistentDataPath() + "/AssetCache/" + contentFile; }

// A list of scripts, and what its last line says. The package's has neither a path nor such a line.
struct Version {
    std::string path, list;
    bool isNoted = false;
    int bad = 0, good = enough; // starts in a row

    static std::string Line(int bad, int good) { return Format("-- starts: {0} bad, {1} good\n", bad, good); }

    static Version Read(const std::string& path) {
        Version version{path, Files::Read(path)};
        const size_t length = Line(0, 0).size(), end = version.list.size() - std::min(length, version.list.size());
        const std::string last = version.list.substr(end);
        if (std::sscanf(last.c_str(), "-- starts: %1d bad, %1d good", &version.bad, &version.good) != 2) return {path, version.list};
        version.isNoted = true;
        version.list.resize(end);
        return version;
    }

    bool IsOnTrial() const { return good < enough; }

    // In place, which also works on a full disk.
    void Note(int newBad, int newGood) const {
        const std::string line = Line(std::min(newBad, enough), std::min(newGood, enough));
        std::fstream file(path, std::ios::in | std::ios::out | std::ios::binary);
        file.seekp(-static_cast<std::streamoff>(line.size()), std::ios::end);
        file << line;
    }

    // The list of scripts, and after it that by which scripts open bundles.
    std::string GetText() const {
        const std::string fetched = InScriptCache("AssetBundle.lua"); // at a login
        const std::string file = isNoted ? InCache(ContentFile(list, "AssetBundle.lua")) : path.empty() ? "" : fetched;
        return list +
               (fs::is_regular_file(file) ? Files::Read(file) : Kestrom::StreamingAssets::ReadAllText("AssetBundle/AssetBundle.lua"));
    }

    static constexpr const char* contentLists[] = {"AssetBundle", "AssetBundle.lua"};

    // So that they come again: scripts only fetch what isn't there.
    void DeleteDamagedLists() const {
        for (const char* name : contentLists) {
            const std::string path = InCache(ContentFile(list, name));
            if (fs::is_regular_file(path) && !path.ends_with(Hex(Digest::Md5OfFile(path)))) Delete(path, "it is damaged");
        }
    }

    bool HasContentLists() const {
        return std::ranges::all_of(contentLists, [&](const char* name) { return fs::is_regular_file(InCache(ContentFile(list, name))); });
    }
};

// The one that is played, and what has become of this start.
struct Game : Version {
    double packagedTime = 0;
    bool isReplaced = false; // its file has another version by now
    bool haveScriptsStarted = false, isWorldDue = false, hasWorld = false;
} game;

void NoteStart(int bad, int good) {
    if (game.isNoted && !game.isReplaced) game.Note(bad, good);
}

// It comes back if the next one fails.
void KeepAsFormer() {
    const std::string path = GameVersion::FormerPath(), text = game.list + Version::Line(0, enough);
    if (game.path.empty())
        fs::remove(path); // then the package's does
    else if (!fs::is_regular_file(path) || Files::Read(path) != text)
        FileWriter::Write(FilePlace(path), text);
}

std::optional<ScriptManifest> Open(Script::State& state, const Version& version) {
    try {
        ScriptManifest manifest = ScriptManifest::Read(state, version.list, Origin::Download);
        if (manifest.time < game.packagedTime) throw std::runtime_error("the package has newer scripts");
        if (version.isNoted) { // what it lacks comes again
            version.DeleteDamagedLists();
            if (version.HasContentLists() && manifest.IsWhole()) return manifest;
            return {};
        }
        if (manifest.hadDamage) throw std::runtime_error("the package lacks what is damaged");
        if (!manifest.CanStart()) throw std::runtime_error("there is no bundle with its start-up script");
        return manifest;
    } catch (const std::exception& error) {
        Delete(version.path, error.what());
        return {};
    }
}

} // namespace

std::string GameVersion::NewestPath() { return InScriptCache("LuaAssetBundle/LuaAssetBundle.lua"); }
std::string GameVersion::FormerPath() { return InScriptCache("LuaAssetBundle/LuaAssetBundle.former.lua"); }

ScriptManifest GameVersion::Begin(Script::State& state) {
    const std::string text = ScriptManifest::PackagedText();
    ScriptManifest packaged = ScriptManifest::Read(state, text, Origin::Package);
    game = {{.list = text}, packaged.time};
    std::optional<std::string> failed;
    for (const std::string& path : {NewestPath(), FormerPath()}) {
        if (!fs::is_regular_file(path)) continue;
        const Version version = Version::Read(path);
        if (version.bad >= enough) { // others may find a newer one; if not, it gets another chance if it has ever been good
            if (!version.IsOnTrial()) version.Note(0, enough);
            failed = version.list;
        }
        if (version.list == failed) continue;
        std::optional<ScriptManifest> manifest = Open(state, version);
        if (!manifest) continue;
        static_cast<Version&>(game) = version;
        NoteStart(game.bad + 1, game.good);
        if (path == NewestPath() && version.isNoted && !version.IsOnTrial())
            Debug::Guard("GameVersion", "copy", &KeepAsFormer); // in case the file gets damaged
        return std::move(*manifest);
    }
    return packaged;
}

void GameVersion::HaveScriptsStarted() {
    game.haveScriptsStarted = true;
    if (!game.IsOnTrial()) NoteStart(0, enough);
}

bool GameVersion::GiveUp(bool lacksBundle) {
    if (lacksBundle && IsForDevelopers()) Delete(game.path, "the scripts do not start without the bundles that are missing");
    if (!game.IsOnTrial()) return false;
    NoteStart(enough, game.good);
    Debug::LogError("[GameVersion]the scripts of the new version do not start, so the last one comes back");
    return true;
}

void GameVersion::End() {
    if (!game.haveScriptsStarted || !game.IsOnTrial()) return;
    if (game.hasWorld)
        NoteStart(0, game.good + 1);
    else if (!game.isWorldDue)
        NoteStart(game.bad, game.good);
}

void GameVersion::GoOn() {
    if (game.haveScriptsStarted && game.IsOnTrial()) NoteStart(game.bad + 1, game.good);
}

std::string GameVersion::GetManifest() { return game.isNoted ? ContentFile(game.list, "AssetBundle") : "AssetBundle"; }
bool GameVersion::IsForDevelopers() { return !game.isNoted && !game.path.empty(); }

std::set<std::string> GameVersion::FindSigned(Script::State& state) {
    std::set<std::string> digests = ScriptManifest::Read(state, ScriptManifest::PackagedText(), Origin::Package).digests;
    const auto addNewest = [&] { digests.merge(ScriptManifest::Read(state, Version::Read(NewestPath()).list, Origin::Download).digests); };
    if (fs::is_regular_file(NewestPath())) Debug::Guard("GameVersion", NewestPath(), addNewest);
    return digests;
}

std::string GameVersion::GetPlayed() { return game.GetText(); }

std::string GameVersion::GetFormer() {
    if (!game.IsOnTrial()) return "";
    return fs::is_regular_file(FormerPath()) ? Version::Read(FormerPath()).GetText()
                                             : Version{.list = ScriptManifest::PackagedText()}.GetText();
}

bool GameVersion::IsWanted(const std::string& list) {
    if (list == game.list || (IsForDevelopers() && DeveloperLayer::Forced())) return false;
    if (fs::is_regular_file(NewestPath())) {
        const Version newest = Version::Read(NewestPath());
        if (newest.list == list && newest.bad >= enough) return false;
    }
    try {
        if (!ScriptManifest::MustBeSigned()) throw std::runtime_error("players take only signed versions: build the game with --sign KEY");
        if (ScriptManifest::Read(*Script::State::Main(), list, Origin::Download).time < game.packagedTime)
            throw std::runtime_error("the package has newer scripts");
        Version{.list = list}.DeleteDamagedLists();
        return true;
    } catch (const std::exception& error) {
        Debug::LogError(std::string("[GameVersion]the version on the content server does not count: ") + error.what());
        return false;
    }
}

// The former one is written first, and the newest as one file: whenever the game breaks off, one of them is whole.
bool GameVersion::Take(const std::string& list) {
    try {
        if (fs::is_regular_file(NewestPath()) && Version::Read(NewestPath()).list == list) return true; // it had only lacked something
        if (!game.IsOnTrial()) KeepAsFormer();
        FileWriter::Write(FilePlace(NewestPath()), list + Version::Line(0, 0));
        return game.isReplaced = true;
    } catch (const std::exception& error) {
        Debug::LogError(std::string("[GameVersion]the new version cannot be stored: ") + error.what());
        return false;
    }
}

void GameVersion::ExpectWorld() { game.isWorldDue = true; }
void GameVersion::EnterWorld() { game.hasWorld = true; }

void GameVersion::Prove() {
    game.good = enough;
    NoteStart(0, enough);
    if (game.isReplaced) Debug::Guard("GameVersion", "former", &KeepAsFormer); // the next one has come meanwhile
}

void GameVersion::GoBack(bool isForGood) {
    if (!game.IsOnTrial() || game.isReplaced) return;
    if (isForGood)
        NoteStart(enough, game.good);
    else
        Delete(NewestPath(), "it lacks something that the world needs");
    game.isReplaced = true;
}

void GameVersion::Forgive() {
    if (game.path == NewestPath() || !fs::is_regular_file(NewestPath())) return;
    const Version newest = Version::Read(NewestPath());
    if (newest.bad >= enough) newest.Note(0, newest.good);
}

} // namespace Client
