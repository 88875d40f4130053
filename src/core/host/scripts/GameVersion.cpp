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
#include <limits>
#include <map>
#include <sstream>

namespace Client {

namespace fs = std::filesystem;
using Origin = ScriptManifest::Origin;

namespace {

enum class Source { Package, Server, Developers };
struct {
    Source source = Source::Package;
    std::string scripts;
} game; // that is played

struct {
    std::optional<std::string> chosen;   // for the next start
    std::map<std::string, bool> lacking; // versions whose world cannot be had until the client ends; if false, until the newest has come
    std::set<std::string> broken;        // versions whose scripts do not start
    bool hasWaited = false;              // for the newest version
} process;

std::string InCache(const std::string& name) { return Application::GetPersistentDataPath() + "/AssetCache/" + name; }
std::string DevelopersFile(const std::string& name) { return ScriptManifest::CacheFolder() + "/" + EncryptMgr::GetEncryptPath(name); }

// Notes for later starts, which a repair deletes with all other files in the cache.
constexpr const char *newest = "last-version.lua", *good = "good-version.lua", *starts = "starts.txt";

std::string ReadNote(const std::string& name) {
    std::string text;
    if (fs::is_regular_file(InCache(name))) Debug::Guard("GameVersion", name, [&] { text = Files::Read(InCache(name)); });
    return text;
}
bool WriteNote(const std::string& name, const std::string& text) {
    if (ReadNote(name) == text) return true;
    bool isWritten = false;
    Debug::Guard("GameVersion", name, [&] {
        FileWriter::Write(FilePlace(InCache(name)), text);
        isWritten = true;
    });
    return isWritten;
}

// Since the newest version has come. It is named, so that the next one begins at 0.
struct Starts {
    int count = 0;          // in a row without its world
    bool hadWorld = false;  // the last one, whatever it played
    unsigned tooShort = 0;  // in a row, for the next version to come
    bool isWaiting = false; // for that; if it stays, the player has ended the game meanwhile

    static std::string NameOfNewest() { return Hex(Digest::Md5(ReadNote(newest))); }
    static Starts Read() {
        Starts read;
        std::string version;
        std::istringstream(ReadNote(starts)) >> version >> read.count >> read.hadWorld >> read.tooShort >> read.isWaiting;
        return version == NameOfNewest() ? read : Starts{.hadWorld = read.hadWorld};
    }
    bool Write() const {
        return WriteNote(starts, Format("{0} {1} {2} {3} {4}", NameOfNewest(), count, int{hadWorld}, tooShort, int{isWaiting}));
    }
};

// Raises if the version doesn't count.
void Check(const std::string& scripts) {
    if (!ScriptManifest::MustBeSigned()) throw std::runtime_error("players take only signed versions: build the game with --sign KEY");
    Script::State& state = *Script::State::Main();
    if (ScriptManifest::ReadTime(state, scripts, Origin::Download) <
        ScriptManifest::ReadTime(state, ScriptManifest::PackagedText(), Origin::Package))
        throw std::runtime_error("the package has newer scripts");
}

std::string ReadVersion(const std::string& name) {
    const std::string scripts = ReadNote(name);
    try {
        Check(scripts);
        return scripts;
    } catch (const std::exception&) { // there is none yet, or it came before this package
        return ScriptManifest::PackagedText();
    }
}

void Delete(const std::string& path, const std::string& why) {
    std::error_code ignored; // if it stays, the next start finds the same
    fs::remove(path, ignored);
    Debug::LogError("[GameVersion]" + path + " does not count and is deleted: " + why);
}

// The name of the file with this list of content, "AssetBundle.lua-0123...". Empty if the version doesn't say.
std::string ContentFile(const std::string& scripts, const std::string& name) {
    const std::string mark = "[\"" + name + "\"] = { hash = \"";
    const size_t start = scripts.find(mark);
    return start == scripts.npos ? "" : name + "-" + scripts.substr(start + mark.size(), 32);
}

// Returns whether all is here that the version starts with. What is damaged is deleted, so that it comes again.
bool IsWhole(const std::string& scripts) {
    const bool hasContent = !GameVersion::GetContent(scripts).empty();
    return ScriptManifest::Read(*Script::State::Main(), scripts, Origin::Download).IsWhole() && hasContent;
}

std::optional<ScriptManifest> OpenDevelopers(Script::State& state) {
    const std::string path = GameVersion::DevelopersPath();
    if (!fs::is_regular_file(path)) return {};
    if (!ReadNote(newest).empty() && !DeveloperLayer::Forced()) return {}; // a slip in some version's scripts has put it there
    try {
        const std::string scripts = Files::Read(path);
        ScriptManifest manifest = ScriptManifest::Read(state, scripts, Origin::Download);
        if (manifest.time < ScriptManifest::ReadTime(state, ScriptManifest::PackagedText(), Origin::Package))
            throw std::runtime_error("the package has newer scripts");
        if (manifest.hadDamage) throw std::runtime_error("the package lacks what is damaged");
        if (!manifest.CanStart()) throw std::runtime_error("there is no bundle with its start-up script");
        game = {Source::Developers, scripts};
        return manifest;
    } catch (const std::exception& error) {
        Delete(path, error.what());
        return {};
    }
}

} // namespace

ScriptManifest GameVersion::Begin(Script::State& state) {
    if (process.chosen) {
        game = {Source::Server, *std::exchange(process.chosen, {})};
        return ScriptManifest::Read(state, game.scripts, Origin::Download);
    }
    if (std::optional<ScriptManifest> manifest = OpenDevelopers(state)) return std::move(*manifest);
    game = {Source::Package, ScriptManifest::PackagedText()};
    return ScriptManifest::Read(state, game.scripts, Origin::Package);
}

bool GameVersion::GiveUp(bool lacksBundle) {
    if (lacksBundle && IsForDevelopers()) Delete(DevelopersPath(), "the scripts do not start without the bundles that are missing");
    if (game.source == Source::Server) process.broken.insert(game.scripts);
    return game.source == Source::Server;
}

void GameVersion::ForgetProcess() { process = {}; }

std::string GameVersion::GetManifest() { return game.source == Source::Server ? ContentFile(game.scripts, "AssetBundle") : "AssetBundle"; }
std::string GameVersion::DevelopersPath() { return DevelopersFile("LuaAssetBundle/LuaAssetBundle.lua"); }
bool GameVersion::IsForDevelopers() { return game.source == Source::Developers; }

std::set<std::string> GameVersion::FindSigned(Script::State& state) {
    std::set<std::string> digests = ScriptManifest::Read(state, ScriptManifest::PackagedText(), Origin::Package).digests;
    const auto addTheirs = [&] { digests.merge(ScriptManifest::Read(state, Files::Read(DevelopersPath()), Origin::Download).digests); };
    if (fs::is_regular_file(DevelopersPath())) Debug::Guard("GameVersion", DevelopersPath(), addTheirs);
    return digests;
}

std::string GameVersion::GetPlayed() { return game.scripts; }
std::vector<std::string> GameVersion::GetKept() { return {ReadVersion(newest), ReadVersion(good)}; }

std::string GameVersion::GetContent(const std::string& scripts) {
    const std::string name = "AssetBundle.lua", developers = DevelopersFile(name);
    const bool isDevelopers = IsForDevelopers() && scripts == game.scripts;
    if (isDevelopers && fs::is_regular_file(developers)) return Files::Read(developers);
    if (isDevelopers || scripts == ScriptManifest::PackagedText()) return Kestrom::StreamingAssets::ReadAllText("AssetBundle/" + name);
    const std::string list = InCache(ContentFile(scripts, name));
    const bool hasManifest = HasCome(InCache(ContentFile(scripts, "AssetBundle"))); // looks at both, so that both come again
    return HasCome(list) && hasManifest ? Files::Read(list) : "";
}

static bool IsDevelopersChoice() { return GameVersion::IsForDevelopers() && DeveloperLayer::Forced(); }

bool GameVersion::IsWanted(const std::string& scripts) {
    if (IsDevelopersChoice()) return false;
    try {
        Check(scripts);
        return !IsWhole(scripts) || scripts != ReadNote(newest);
    } catch (const std::exception& error) {
        Debug::LogError(std::string("[GameVersion]the version on the content server does not count: ") + error.what());
        return false;
    }
}

void GameVersion::Take(const std::string& scripts) { WriteNote(newest, scripts); }

bool GameVersion::IsChosen() { return game.source == Source::Server || IsDevelopersChoice(); }

double GameVersion::BeginToWait() {
    const bool hasGood = ReadNote(good) == ReadVersion(good); // which still counts
    if (std::exchange(process.hasWaited, true) && hasGood) return 0;
    Starts starts = Starts::Read();
    const bool wasTooLong = std::exchange(starts.isWaiting, true);
    if (wasTooLong) starts.tooShort = 0;
    starts.Write();
    const int seconds = 20 << starts.tooShort % 4; // 20, 40, 80 and 160, then 20 again, as the line may be no good
    return hasGood && (starts.hadWorld || wasTooLong) ? seconds : std::numeric_limits<double>::infinity();
}

static bool CanStart(const std::string& scripts) { return !process.broken.contains(scripts) && IsWhole(scripts); }

// Three starts play the newest version, and if none brings a world, three the good one. Then the newest may try once more. If the good one
// has brought no world, either, the package's own is played before that.
bool GameVersion::Choose(bool wasLongEnough) {
    constexpr int enough = 3;
    Starts starts = Starts::Read();
    const bool hadWorld = std::exchange(starts.hadWorld, false);
    if (std::exchange(starts.isWaiting, false)) starts.tooShort = wasLongEnough ? 0 : starts.tooShort + 1;
    if (starts.count >= 2 * enough) {
        starts.count = enough - 1;
        if (!hadWorld && starts.Write()) return false; // else the package would have its turn for ever
    }
    const bool isGoodOnesTurn = starts.count++ >= enough, isNoted = starts.Write();

    std::vector<std::string> versions = GetKept();
    if (isGoodOnesTurn || !isNoted)
        std::ranges::reverse(versions); // without room for notes nobody would know how often a bad one has failed
    std::ranges::stable_partition(versions, [](const auto& scripts) { return !process.lacking.contains(scripts); });
    for (const std::string& scripts : versions) {
        if (scripts == ScriptManifest::PackagedText()) return false;
        if (!CanStart(scripts)) continue;
        if (scripts != ReadNote(newest)) Debug::LogWarning("[GameVersion]the last good version is played, not the newest");
        process.chosen = scripts;
        return true;
    }
    return false;
}

void GameVersion::EnterWorld() {
    if (IsForDevelopers()) return;
    WriteNote(good, game.scripts);
    Starts starts = Starts::Read();
    starts.hadWorld = true;
    if (game.scripts == ReadNote(newest)) starts.count = 0;
    starts.Write();
}

bool GameVersion::GiveWay(bool hasNewest) {
    if (IsForDevelopers()) return false;
    if (hasNewest) std::erase_if(process.lacking, [](const auto& version) { return !version.second; });
    process.lacking[game.scripts] = hasNewest;
    const std::vector<std::string> versions = GetKept();
    const auto mayHaveIt = [](const std::string& scripts) { return !process.lacking.contains(scripts) && CanStart(scripts); };
    if (std::ranges::none_of(versions, mayHaveIt)) {
        if (game.scripts == versions[0] || !CanStart(versions[0])) return false;
        process.lacking.erase(versions[0]); // so that the newest is played: what that one lacks is the first to be had again
    }
    Starts starts = Starts::Read();
    starts.count = std::max(starts.count - 1, 0); // it is still the same start
    starts.Write();
    return true;
}

} // namespace Client
