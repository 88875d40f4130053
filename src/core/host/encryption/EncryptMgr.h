#pragma once

#include <string>
#include <string_view>

namespace Client {

// Packaged files may be encrypted, and the client's files on the device may have scrambled names. The key for both comes from the phone's
// SDK layer at run time. Without one, files are plain and names stay as they are.
struct EncryptMgr {
    static void InitEncryptKey(); // raises at a malformed key
    static bool IsEncryptAsset() { return isEncryptAsset; }
    static void SetIsEncryptPath(bool on) { isEncryptPath = on; }

    static std::string CalcEncryptKey(std::string_view key);                   // "12,0,255" -> its bytes
    static std::string Cipher(std::string_view bytes, const std::string& key); // both ways

    // "BundleCache/version.txt" -> "calm_pearl_BundleCache/keen_quill_version.txt". Parts may be scrambled alone and joined.
    static std::string GetEncryptPath(const std::string& path);

    // Returns "" or false without a key or without the file.
    static std::string ReadEncryptFile(const std::string& path);
    // Makes a plain copy below the persistent folder, unless it is there already.
    static bool DecryptAssetBundle(const std::string& path, const std::string& targetPath);
    // The path of a plain copy of a packaged file, for the SDK layer.
    static std::string DecryptAgentAssets(const std::string& path);

private:
    static inline std::string encryptKey;
    static inline bool isEncryptAsset = false, isEncryptPath = false;

    static std::string ScrambleName(std::string_view name);
};

} // namespace Client
