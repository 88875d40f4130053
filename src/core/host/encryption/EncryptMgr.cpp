#include "core/host/encryption/EncryptMgr.h"

#include "core/files/DataFolder.h"
#include "core/host/HostHooks.h"
#include "core/host/encryption/FileNameWords.h"
#include "engine/data/FileWriter.h"
#include "engine/data/PackagedFiles.h"
#include "engine/object/text/Format.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debug.h"

#include <unordered_map>

namespace Client {

void EncryptMgr::InitEncryptKey() {
    const std::string key = HostHooks::getEncryptKey();
    isEncryptAsset = false;
    if (key.empty()) return;
    encryptKey = CalcEncryptKey(key);
    isEncryptAsset = isEncryptPath = true;
}

std::string EncryptMgr::CalcEncryptKey(std::string_view key) {
    std::string bytes;
    for (const std::string_view number : Split(key, ',')) {
        const int byte = ParseInt(number);
        if (byte < 0 || byte > 255) throw OverflowError("a key consists of numbers from 0 to 255, not " + std::string(number));
        bytes += static_cast<char>(byte);
    }
    return bytes;
}

std::string EncryptMgr::Cipher(std::string_view bytes, const std::string& key) {
    std::string result(bytes);
    for (size_t i = 0; i < result.size(); ++i) result[i] = static_cast<char>(result[i] ^ key[i % key.size()]);
    return result;
}

std::string EncryptMgr::GetEncryptPath(const std::string& path) {
    if (!isEncryptPath || !isEncryptAsset) return path;
    static std::unordered_map<std::string, std::string> scrambledOf, pathOf;
    if (const auto known = scrambledOf.find(path); known != scrambledOf.end()) return known->second;

    std::string scrambled;
    const auto names = Split(path, '/');
    for (size_t i = 0; i < names.size(); ++i)
        if (!names[i].empty()) scrambled += (i ? "/" : "") + ScrambleName(names[i]);
    const auto [known, isNew] = pathOf.try_emplace(scrambled, path);
    if (!isNew) Debug::LogError(Format("[EncryptMgr]GetEncryptPath calc new path error! {0} {1} {2}", path, scrambled, known->second));
    return scrambledOf[path] = scrambled;
}

// Puts a word before the name that depends on the name and the key. Very short names are repeated instead.
std::string EncryptMgr::ScrambleName(std::string_view name) {
    const std::string mixed = Cipher(name, encryptKey);
    const auto byte = [&](size_t i) { return static_cast<uint8_t>(mixed[i]); };
    int sum = 0;
    for (size_t i = 0; i + 4 <= mixed.size(); i += 4) sum += byte(2) << 16 | byte(i + 2) << 8 | byte(i + 3);
    return (sum ? FileNameWords::Get(sum) : std::string(name)) + "_" + std::string(name);
}

std::string EncryptMgr::ReadEncryptFile(const std::string& path) {
    return isEncryptAsset && PackagedFiles::Exists(path) ? Cipher(PackagedFiles::Read(path), encryptKey) : "";
}

bool EncryptMgr::DecryptAssetBundle(const std::string& path, const std::string& targetPath) {
    if (!isEncryptAsset || !PackagedFiles::Exists(path)) return false;
    const std::filesystem::path target = FilePlace(InDataFolder(targetPath));
    if (!std::filesystem::exists(target)) FileWriter::Write(target, ReadEncryptFile(path));
    return true;
}

std::string EncryptMgr::DecryptAgentAssets(const std::string& path) {
    const std::string& package = Application::GetStreamingAssetsPath();
    if (!path.starts_with(package + "/")) return "";
    const std::string folder = Application::GetPersistentDataPath() + "/AgentAssets", target = folder + path.substr(package.size());
    if (path.find("..") != path.npos) throw std::invalid_argument("no packaged file: " + path);
    return DecryptAssetBundle(path, target) ? target : "";
}

} // namespace Client
