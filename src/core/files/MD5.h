#pragma once

#include "engine/object/Object.h"

#include <filesystem>

namespace Client {

// MD5 digests as numbers: the first four bytes, lowest first.
struct MD5 {
    static uint32_t GetMD5FromString(std::string_view data); // text or bytes
    static uint32_t GetMD5FromFile(const std::filesystem::path& path);
    static std::string GetMD5XFromFile(const std::filesystem::path& path); // all of it, as 32 upper-case digits
};

struct MD52 {
    static std::string GetMD5(std::string_view text); // 32 lower-case digits
};

} // namespace Client

namespace SrpEngine {
using Client::MD5;
}
