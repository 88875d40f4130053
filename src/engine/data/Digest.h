#pragma once

#include <array>
#include <cstddef>
#include <filesystem>
#include <string>
#include <string_view>

namespace Engine {

// Digests and signatures. `Hex` gives their text.
struct Digest {
    static std::array<std::byte, 16> Md5(std::string_view bytes);
    static std::array<std::byte, 16> Md5OfFile(const std::filesystem::path& path); // raises if it cannot be read
    static std::array<std::byte, 32> Sha256(std::string_view bytes);

    // Ed25519. A private key is 32 random bytes.
    static std::string PublicKey(std::string_view privateKey);
    static std::string Sign(std::string_view privateKey, std::string_view bytes);
    static bool Verify(std::string_view publicKey, std::string_view bytes, std::string_view signature);

    static std::string RandomBytes(size_t count);
};

} // namespace Engine
