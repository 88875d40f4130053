/*
 * Wraps OpenSSL for digests, Ed25519 signatures and random bytes, all as raw bytes. Keys and
 * contexts sit in owning pointers, which free them also when something raises. `Sign` and
 * `PublicKey` build their key through `PrivateKey`, which raises on a wrong length, whereas
 * `Verify` answers false to a malformed key.
 */
#include "engine/data/Digest.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <cerrno>
#include <fstream>
#include <memory>
#include <stdexcept>

namespace Engine {

namespace {

using Key = std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)>;
using Context = std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)>;

const unsigned char* Bytes(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }
unsigned char* Bytes(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }

// `Size` must be the length that `kind` produces, since OpenSSL writes that many bytes without
// being told the room: 16 for MD5, 32 for SHA-256.
template <size_t Size> std::array<std::byte, Size> DigestOf(std::string_view bytes, const EVP_MD* kind) {
    std::array<std::byte, Size> digest;
    if (!EVP_Digest(bytes.data(), bytes.size(), reinterpret_cast<unsigned char*>(digest.data()), nullptr, kind, nullptr))
        throw std::runtime_error("no digest of this kind");
    return digest;
}

Key PrivateKey(std::string_view bytes) {
    Key key(EVP_PKEY_new_raw_private_key(EVP_PKEY_ED25519, nullptr, Bytes(bytes), bytes.size()), EVP_PKEY_free);
    return key ? std::move(key) : throw std::runtime_error("a private key has 32 bytes");
}

} // namespace

std::array<std::byte, 16> Digest::Md5(std::string_view bytes) { return DigestOf<16>(bytes, EVP_md5()); }
std::array<std::byte, 16> Digest::Md5OfFile(const std::filesystem::path& path) {
    std::ifstream file(path, std::ios::binary);
    const Context context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    EVP_DigestInit_ex(context.get(), EVP_md5(), nullptr);
    std::string piece(64 * 1024, '\0');
    // The last piece is mostly short: `read` then fails, but `gcount` is above zero. A file of 100
    // KiB gives 64, then 36, then nothing.
    while (file.read(piece.data(), static_cast<std::streamsize>(piece.size())) || file.gcount() > 0)
        EVP_DigestUpdate(context.get(), piece.data(), static_cast<size_t>(file.gcount()));
    // Only reaching the end is success, and a file that did not open never gets there. An empty
    // one does, and has the digest of no bytes.
    if (!file.eof()) throw std::filesystem::filesystem_error("cannot read", path, {errno, std::generic_category()});
    std::array<std::byte, 16> digest;
    EVP_DigestFinal_ex(context.get(), reinterpret_cast<unsigned char*>(digest.data()), nullptr);
    return digest;
}

std::array<std::byte, 32> Digest::Sha256(std::string_view bytes) { return DigestOf<32>(bytes, EVP_sha256()); }

std::string Digest::PublicKey(std::string_view privateKey) {
    std::string key(32, '\0');
    size_t size = key.size();
    EVP_PKEY_get_raw_public_key(PrivateKey(privateKey).get(), Bytes(key), &size);
    return key;
}

std::string Digest::Sign(std::string_view privateKey, std::string_view bytes) {
    const Key key = PrivateKey(privateKey);
    const Context context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    std::string signature(64, '\0');
    size_t size = signature.size();
    // Ed25519 hashes within itself, so no digest is named and the message goes in whole, by one
    // call.
    if (EVP_DigestSignInit(context.get(), nullptr, nullptr, nullptr, key.get()) != 1 ||
        EVP_DigestSign(context.get(), Bytes(signature), &size, Bytes(bytes), bytes.size()) != 1)
        throw std::runtime_error("cannot sign");
    return signature;
}

bool Digest::Verify(std::string_view publicKey, std::string_view bytes, std::string_view signature) {
    const Key key(EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, Bytes(publicKey), publicKey.size()), EVP_PKEY_free);
    const Context context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    // The key is tested first, so that a null one is not used. The calls must return exactly 1,
    // because errors may be negative, which would pass as true.
    return key && EVP_DigestVerifyInit(context.get(), nullptr, nullptr, nullptr, key.get()) == 1 &&
           EVP_DigestVerify(context.get(), Bytes(signature), signature.size(), Bytes(bytes), bytes.size()) == 1;
}

std::string Digest::RandomBytes(size_t count) {
    std::string bytes(count, '\0');
    // Raises rather than hand out the zeros that the string starts with.
    if (RAND_bytes(Bytes(bytes), static_cast<int>(count)) != 1) throw std::runtime_error("no random bytes");
    return bytes;
}

} // namespace Engine
