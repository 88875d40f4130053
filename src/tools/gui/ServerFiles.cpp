/*
 * Checks, stores and lists files from the content server. `ReadList` turns a stored list into
 * names and MD5s; such an MD5 lets `IsWhole` tell whether a file on disk is current, and lets
 * `Keep` check a download before anything is written. No state is kept between calls.
 */
#include "tools/gui/ServerFiles.h"

#include "core/files/DataFolder.h"
#include "core/host/encryption/EncryptMgr.h"
#include "core/host/scripts/ScriptManifest.h"
#include "engine/content/AssetBundleManifest.h"
#include "engine/data/Digest.h"
#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "engine/object/text/Text.h"

namespace Client {

std::string ServerFiles::CachePath(const std::string& file) {
    return ScriptManifest::CacheFolder() + "/" + EncryptMgr::GetEncryptPath(file);
}

bool ServerFiles::IsWhole(const std::string& path, const std::string& md5) {
    return std::filesystem::exists(path) && Hex(Digest::Md5OfFile(path)) == md5;
}

std::string ServerFiles::Keep(const Networking::WebRequest& answer, const std::string& path, const std::string& md5) {
    if (answer.GetResult() != Networking::WebRequest::Result::Success) return answer.GetError();
    const std::string_view bytes = answer.downloadHandler->GetData();
    // Compared as text, so the list must use the same letter case as `Hex`.
    if (!md5.empty() && Hex(Digest::Md5(bytes)) != md5) return "its MD5 is not that of the list";
    try {
        FileWriter::Write(FilePlace(InDataFolder(path)), bytes);
    } catch (const std::exception& error) {
        return error.what();
    }
    return "";
}

std::vector<std::pair<std::string, std::string>> ServerFiles::ReadList(const std::string& path) {
    std::vector<std::pair<std::string, std::string>> bundles;
    // A missing list counts as an empty one, so the result is empty, not an error.
    const std::string text = std::filesystem::exists(path) ? Files::Read(path) : "";
    // Lines need a name and a valid hash; further parts, such as a size, are ignored.
    for (const std::string_view line : Split(text, '\n'))
        if (const auto parts = Split(Trim(line), ' ');
            parts.size() > 1 && Files::IsSafeName(parts[0]) && Hash128::Parse(parts[1]).IsValid())
            bundles.emplace_back(parts[0], parts[1]);
    return bundles;
}

} // namespace Client
