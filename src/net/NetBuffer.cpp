/*
 * Keeps received bytes in one contiguous piece for parsing, and writes and reads the length prefix
 * of frames.
 */
#include "net/NetBuffer.h"

#include <algorithm>

namespace SrpEngine::Modules {

std::span<std::byte> NetBuffer::Prepare(size_t length) {
    if (readPos == writePos) readPos = writePos = 0;
    // Example: of 100 bytes, 60 to 89 are unread and 20 are wanted, but only 10 are left at the
    // end. The 30 unread bytes move to the front, and as 2 * (30 + 20) = 100, the array need not
    // grow.
    if (bytes.size() - writePos < length) {
        const size_t unread = writePos - readPos;
        std::copy(bytes.begin() + readPos, bytes.begin() + writePos, bytes.begin());
        readPos = 0;
        writePos = unread;
        const size_t needed = 2 * (unread + length); // half would do, but then the unread bytes would move again and again
        if (bytes.size() < needed) bytes.resize(needed);
    }
    return {bytes.data() + writePos, length};
}

uint32_t NetFrame::PayloadSize(std::span<const std::byte> frame) {
    uint32_t size = 0;
    // The bytes 2C 01 00 00 give 0x2C + (0x01 << 8) = 300.
    for (size_t i = 0; i < PrefixSize; ++i) size |= std::to_integer<uint32_t>(frame[i]) << (8 * i);
    return size;
}

void NetFrame::Append(std::vector<std::byte>& to, std::span<const std::byte> payload) {
    for (size_t i = 0; i < PrefixSize; ++i) to.push_back(static_cast<std::byte>(payload.size() >> (8 * i)));
    to.insert(to.end(), payload.begin(), payload.end());
}

int NetFrame::MessageId(std::span<const std::byte> payload) {
    return payload.size() < 2 ? 0 : std::to_integer<int>(payload[0]) | std::to_integer<int>(payload[1]) << 8;
}

} // namespace SrpEngine::Modules
