#pragma once

#include "engine/object/Object.h"

#include <filesystem>

namespace Kestrom {

// Scrambles files, so that they can't be read at a glance: four marker bytes, then the content, each byte mixed with one of the key. The
// key belongs to the build, as the setting "fileKey". Without it, scrambling and unscrambling raise an error.
struct Encrypter {
    static constexpr std::string_view EncryptedHeader = "\x4A\xDF\x92\xEC";
    static constexpr size_t EncrytedHeaderLength = 4;

    static std::string DefaultKey();
    static std::string Encrypt(std::string_view buffer);
    static void EncryptFile(const std::filesystem::path& path, const std::filesystem::path& targetPath);
    static std::string Decrypt(std::string_view buffer); // returns unmarked data unchanged
    static bool IsEncryptedHeader(std::string_view fileBytes) { return fileBytes.starts_with(EncryptedHeader); }
};

} // namespace Kestrom
