/*
 * Mixes file contents with a repeating key and marks the result with a header. Encrypt puts the
 * header before the mixed bytes; Decrypt looks for it to decide whether there is anything to undo.
 */
#include "core/files/Encrypter.h"

#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "engine/platform/Settings.h"

namespace Kestrom {

// Scrambles and unscrambles.
static std::string Mixed(std::string_view bytes) {
    const std::string key = Encrypter::DefaultKey();
    if (key.empty()) throw std::runtime_error("the setting fileKey is missing");
    std::string mixed(bytes);
    // XOR with the same byte undoes itself, so one function serves both ways. The key starts at
    // the first content byte, which is why Decrypt cuts off the header first.
    for (size_t i = 0; i < mixed.size(); ++i) mixed[i] ^= key[i % key.size()];
    return mixed;
}

std::string Encrypter::DefaultKey() { return Settings::Get("fileKey", ""); }

std::string Encrypter::Encrypt(std::string_view buffer) { return std::string(EncryptedHeader) + Mixed(buffer); }

void Encrypter::EncryptFile(const std::filesystem::path& path, const std::filesystem::path& targetPath) {
    FileWriter::Write(targetPath, Encrypt(Files::Read(path)));
}

std::string Encrypter::Decrypt(std::string_view buffer) {
    return IsEncryptedHeader(buffer) ? Mixed(buffer.substr(EncrytedHeaderLength)) : std::string(buffer);
}

} // namespace Kestrom
