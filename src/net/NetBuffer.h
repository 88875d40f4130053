#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace SrpEngine::Modules {

// Bytes that are written at the end and read from the front. The array only grows.
class NetBuffer {
public:
    // Returns room for that many bytes behind the unread ones, which may move. Call `Submit` with the number of bytes written.
    std::span<std::byte> Prepare(size_t length);
    void Submit(size_t length) { writePos += length; }

    std::span<const std::byte> Unread() const { return {bytes.data() + readPos, writePos - readPos}; }
    void Consume(size_t length) { readPos += length; }

private:
    std::vector<std::byte> bytes;
    size_t readPos = 0, writePos = 0;
};

// A message on the line: 4 bytes with the length of its payload, lowest first, then the payload.
struct NetFrame {
    static constexpr size_t PrefixSize = 4;
    static constexpr uint32_t LongestPayload = 64 << 20; // a longer one is no message of our server

    static uint32_t PayloadSize(std::span<const std::byte> frame); // needs the prefix
    static void Append(std::vector<std::byte>& to, std::span<const std::byte> payload);
    // The payload's first two bytes, lowest first; 0 if it has fewer.
    static int MessageId(std::span<const std::byte> payload);
};

} // namespace SrpEngine::Modules
