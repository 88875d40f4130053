/*
 * Writes the lists that describe the built bundles for the server, then fills the client's folder
 * with bundles, archives, the project's own files and its settings. The steps share `Outputs`:
 * earlier ones fill it and later ones read from it, so the server's lists must be written before
 * they are copied into the package. Packed content goes through `Pack`, which decides whether it
 * is enciphered and stores it under a key that stands for its content. Two keys are read at
 * construction; an empty one switches off enciphering or signing.
 */
#include "builder/outputs/Packager.h"

#include "builder/bundles/BundleWriter.h"
#include "builder/textassets/AssetReader.h"
#include "core/host/encryption/EncryptMgr.h"
#include "engine/content/AssetBundleManifest.h"
#include "engine/data/Base64.h"
#include "engine/data/Digest.h"
#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "engine/data/ZipWriter.h"
#include "engine/object/text/DateTime.h"
#include "engine/object/text/Format.h"
#include "engine/object/text/Text.h"

#include <algorithm>
#include <chrono>

namespace Builder {

namespace fs = std::filesystem;
using Client::EncryptMgr;

namespace {

// Returns a Lua table: { "a", "b" }
std::string LuaList(const auto& texts) {
    std::string list;
    for (const std::string& text : texts) list += (list.empty() ? " \"" : ", \"") + text + "\"";
    return "{" + list + " }";
}

// Writes a script: return { bundleInfos = { ["ui_login"] = { hash = "...", deps = { "fonts" }, size = 81234 }, ... } }
class BundleTable {
public:
    // `more` lands inside the entry, right after the size, so it must start with a comma, as in `,
    // sha256 = "..."`.
    void Add(const std::string& name, const Cache::Output& file, const auto& dependencies, const std::string& more = "") {
        text += Format("    [\"{0}\"] = {{ hash = \"{1}\", deps = {2}, size = {3}{4} }},\n", name, file.hash, LuaList(dependencies),
                       file.size, more);
    }
    void Begin(const std::string& table) { text += "}, " + table + " = {\n"; }
    // `more` lands behind the last table, as a further field of the returned one. The text itself
    // stays unchanged, so `WriteScriptList` can finish one table twice with different additions.
    std::string Finish(const std::string& more = "") const { return text + "}" + more + " }\n"; }

private:
    std::string text = "return { bundleInfos = {\n";
};

// Returns a line for each bundle: its name, a blank, and a value from `tell`.
std::string Lines(const std::vector<const Bundle*>& bundles, auto tell) {
    std::string lines;
    for (const Bundle* bundle : bundles) lines += bundle->name + " " + tell(bundle->file) + "\n";
    return lines;
}

// Returns the project's signing key. The first build makes it. Later ones may have a mistyped path, so that is told.
std::string ReadSigningKey(const fs::path& file, Mistakes& mistakes) {
    if (file.empty()) return "";
    if (!fs::exists(file)) {
        FileWriter::Write(file, Digest::RandomBytes(32));
        mistakes.Warning(
            {file, 0, "is a new key, as there was none. Keep it for all later builds: players refuse what another key has signed"});
    }
    return Files::Read(file);
}

} // namespace

// Keeps pointers into `bundles`, so that map must outlive the packager. It is sorted by name, and
// so are both lists and the files made from them.
Packager::Packager(const Project& project, const BuildOptions& options, const std::map<std::string, Bundle>& bundles, Outputs& outputs,
                   Mistakes& mistakes)
    : project(project), options(options), outputs(outputs),
      cipherKey(options.cipherKey.empty() ? "" : EncryptMgr::CalcEncryptKey(Files::Read(options.cipherKey))),
      signingKey(ReadSigningKey(options.signingKey, mistakes)) {
    for (const auto& [name, bundle] : bundles)
        if (!bundle.IsResources()) (bundle.IsScript() ? scripts : content).push_back(&bundle);
}

// The order matters: `PackBundles` reads the server's lists, and the file list is complete only
// when all else is packed. `RemoveOthers` has to follow the last `Put`, when it is settled which
// outputs this build has.
void Packager::Run() {
    WriteServerLists();
    PackBundles();
    PackFolder();
    Pack("settings.json", Settings().dump(4));
    std::set<std::string> paths = outputs.PathsBelow("package");
    paths.insert("file_list.txt");
    std::string list;
    for (const std::string& path : paths) list += path + "\n";
    outputs.Put("package/file_list.txt", list);
    outputs.RemoveOthers();
}

void Packager::WriteServerLists() {
    BundleTable table;
    for (const Bundle* bundle : content) table.Add(bundle->name, bundle->file, bundle->needs);
    const auto size = [](const Cache::Output& file) { return std::to_string(file.size); };
    const auto hash = [](const Cache::Output& file) { return file.hash; };
    const std::string hashes = Lines(content, hash), scriptHashes = Lines(scripts, hash);
    outputs.Put("server/AssetBundle", MakeManifest());
    outputs.Put("server/AssetBundle.lua", table.Finish());
    outputs.Put("server/file_info.txt", Lines(content, size));
    outputs.Put("server/md5_list.txt", hashes);
    outputs.Put("server/version.txt", KeyOf(hashes + scriptHashes).substr(0, 8));
    // The key is made from the bundles' names and hashes, not from the time. So the file keeps the
    // time of the build that last changed a bundle.
    outputs.Put("server/auto_build_time.txt", KeyOf(hashes + scriptHashes),
                [] { return Format("{0:yyyy-MM-dd HH:mm:ss},", DateTime::Now()); });
    outputs.Put("server/LuaAssetBundle/lua_md5_list.txt", scriptHashes);
    WriteScriptList("server/LuaAssetBundle/LuaAssetBundle.lua");
}

// Describes the manifest like an authored asset and sends it through `AssetReader`. The catalog
// can be empty, as the manifest refers to bundles by name and to no asset.
std::string Packager::MakeManifest() const {
    json bundles = json::array();
    for (const Bundle* bundle : content)
        bundles.push_back({{"name", bundle->name}, {"hash", bundle->file.hash}, {"dependencies", bundle->needs}});
    Mistakes none;
    const Described manifest{
        "AssetBundleManifest", &AssetBundleManifest::StaticType(), Authored::Make("", {{"bundles", bundles}}, none), {}, {}};
    BundleWriter writer("AssetBundle");
    writer.Add(AssetReader::Read("assets/assetbundlemanifest.asset", {manifest}, {}).asset);
    return writer.Finish({});
}

// This list is a version of the game, so it also names the lists of the content that belongs to its scripts. A signed one has its time, so
// that no server can bring back older scripts. It stays unchanged until scripts or content change.
void Packager::WriteScriptList(const std::string& path) {
    BundleTable table;
    for (const Bundle* bundle : scripts) {
        // In this list, the dependencies of a bundle are the paths of the scripts inside it, not
        // other bundles.
        std::vector<std::string> paths;
        for (const Source* source : bundle->sources) paths.push_back(source->path);
        // Only a signed list has these digests. The signature covers the list's text, and through
        // them the bytes of the script bundles too.
        const std::string sha256 = signingKey.empty() ? "" : ", sha256 = \"" + Hex(Digest::Sha256(outputs.Read(bundle->Path()))) + "\"";
        table.Add(bundle->name, bundle->file, paths, sha256);
    }
    table.Begin("lists");
    for (const std::string list : {"AssetBundle", "AssetBundle.lua"})
        table.Add(list, outputs.Get("server/" + list), std::set<std::string>());
    if (signingKey.empty()) {
        outputs.Put(path, table.Finish());
        return;
    }
    // The signed text has a time in it and would differ in each build, so the key is made from the
    // table without it. The public key is added because another signing key needs a new signature
    // even for the same bundles.
    outputs.Put(path, KeyOf(table.Finish() + Digest::PublicKey(signingKey)), [&] {
        const auto now = std::chrono::system_clock::now().time_since_epoch();
        const std::string text = table.Finish(Format(", time = {0}", std::chrono::duration_cast<std::chrono::milliseconds>(now).count()));
        // The signature covers all the text before it. It follows as a Lua comment, so the file
        // still runs as a script.
        return text + "-- signature " + Base64::Encode(Digest::Sign(signingKey, text)) + "\n";
    });
}

void Packager::PackBundles() {
    for (const std::string list : {"AssetBundle", "AssetBundle.lua", "version.txt", "LuaAssetBundle/LuaAssetBundle.lua"})
        PackCopy("AssetBundle/" + list, "server/" + list);

    std::map<std::string, Entries> archives;
    // Each archive gets its entry at once, so one without any matching bundle is still written.
    for (const auto& [archive, patterns] : project.archives) archives[archive];
    for (const auto* bundles : {&content, &scripts})
        for (const Bundle* bundle : *bundles) {
            if (bundle->IsForDevelopers() || !MatchesAny(project.packaged, bundle->name)) continue;
            const std::string path = "AssetBundle/" + bundle->ListFolder() + bundle->name + "-" + bundle->file.hash;
            // If the patterns of several archives match, the first archive by name gets the
            // bundle, as the map is sorted. A bundle that matches none is packed as a file of its
            // own.
            const auto archive =
                std::ranges::find_if(project.archives, [&](const auto& one) { return MatchesAny(one.second, bundle->name); });
            if (archive == project.archives.end())
                PackCopy(path, bundle->Path());
            else
                archives[archive->first].emplace_back(path, bundle->Path());
        }
    std::string list;
    for (const auto& [archive, entries] : archives) {
        PackArchive(archive, entries);
        for (const auto& [path, source] : entries) list += archive + " " + path + "\n";
    }
    Pack("zip_list.txt", list);
}

void Packager::PackArchive(const std::string& path, const Entries& entries) {
    std::string key = path;
    for (const auto& [name, source] : entries) key += "\n" + name; // the name has the content's hash
    Pack(path, KeyOf(key), [&] {
        const fs::path file = options.out / "cache/archive";
        ZipWriter archive(file);
        // A fixed date, the earliest that a ZIP file can hold, keeps the time of the build out of
        // the archive's bytes.
        for (const auto& [name, source] : entries) archive.Add(name, outputs.Read(source), DateTime(DateTime::Parts{1980, 1, 1}), 9);
        archive.Finish();
        return Files::Read(file);
    });
}

// Adds the project's own files, and bundles under fixed names.
void Packager::PackFolder() {
    const fs::path folder = options.project / "package";
    if (fs::exists(folder))
        for (const fs::directory_entry& file : fs::recursive_directory_iterator(folder))
            if (!file.is_directory()) Pack(file.path().lexically_relative(folder), Files::Read(file.path()));
    for (const auto& [path, name] : project.copies) {
        // Only content is searched, so the bundles of scripts can't be copied this way. An unknown
        // name ends the build.
        const auto bundle = std::ranges::find(content, name, &Bundle::name);
        if (bundle == content.end()) throw std::runtime_error("copies: there is no bundle " + name);
        PackCopy(path, (*bundle)->Path());
    }
}

json Packager::Settings() const {
    json settings = project.settings;
    settings.update({{"company", project.company}, {"product", project.product}, {"version", project.version}});
    if (signingKey.empty()) return settings;
    const std::string publicKey = Digest::PublicKey(signingKey);
    settings["scriptKey"] = Hex(std::as_bytes(std::span(publicKey)));
    return settings;
}

// `key` must change whenever the result of `make` would. `path` is relative to the package, as the
// patterns are.
void Packager::Pack(const std::string& path, const std::string& key, const std::function<std::string()>& make) {
    if (cipherKey.empty() || !MatchesAny(project.enciphered, path)) {
        outputs.Put("package/" + path, key, make);
        return;
    }
    // The cipher key is part of the output's key. So another cipher key, or a file that is newly
    // enciphered, counts as a change even if the plain bytes are the same.
    outputs.Put("package/" + path, KeyOf(key + cipherKey), [&] { return EncryptMgr::Cipher(make(), cipherKey); });
}

void Packager::Pack(const std::string& path, const std::string& bytes) {
    Pack(path, KeyOf(bytes), [&] { return bytes; });
}

// The recorded hash of the output serves as the key, so the bytes are needed only when the copy is
// made.
void Packager::PackCopy(const std::string& path, const std::string& output) {
    Pack(path, outputs.Get(output).hash, [&] { return outputs.Read(output); });
}

} // namespace Builder
