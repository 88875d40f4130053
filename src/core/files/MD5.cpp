/*
 * Turns the MD5 digest of a string or a file into a number or hex text; both file methods share
 * one helper that puts the caller's name before the error.
 */
#include "core/files/MD5.h"

#include "engine/data/Digest.h"
#include "engine/object/text/Text.h"

namespace Client {

static uint32_t Fold(const std::array<std::byte, 16>& digest) {
    uint32_t number = 0;
    // Goes from byte 3 down, so byte 0 ends up lowest: 01 02 03 04 gives 0x04030201. Bytes 4 to 15
    // don't count.
    for (int i = 3; i >= 0; --i) number = number << 8 | std::to_integer<uint32_t>(digest[i]);
    return number;
}

static std::array<std::byte, 16> OfFile(const std::filesystem::path& path, const char* caller) {
    try {
        return Digest::Md5OfFile(path);
    } catch (const std::exception& error) {
        throw std::runtime_error(std::string(caller) + " fail:" + error.what());
    }
}

uint32_t MD5::GetMD5FromString(std::string_view data) { return Fold(Digest::Md5(data)); }
uint32_t MD5::GetMD5FromFile(const std::filesystem::path& path) { return Fold(OfFile(path, "GetMD5FromFile")); }
std::string MD5::GetMD5XFromFile(const std::filesystem::path& path) { return Hex(OfFile(path, "GetMD5XFromFile"), true); }

std::string MD52::GetMD5(std::string_view text) { return Hex(Digest::Md5(text)); }

} // namespace Client
