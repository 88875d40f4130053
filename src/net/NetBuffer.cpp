#include "net/NetBuffer.h"

#include <algorithm>

namespace SrpEngine::Modules {

std::span<std::byte> NetBuffer::Prepare(size_t length) {
    if (bytes.size() - writePos < length) {
        const size_t unread = writePos - readPos;
        std::copy(bytes.begin() + readPos, bytes.begin() + writePos, bytes.begin());
        readPos = 0;
        writePos = unread;
        if (bytes.size() < unread + length) bytes.resize(std::max(2 * bytes.size(), unread + length));
    }
    return {bytes.data() + writePos, length};
}

void NetBuffer::Write(std::span<const std::byte> data) {
    std::ranges::copy(data, Prepare(data.size()).begin());
    Submit(data.size());
}

void NetBuffer::Consume(size_t length) {
    readPos += length;
    if (readPos >= writePos) readPos = writePos = 0;
}

uint32_t NetFrame::PayloadSize(std::span<const std::byte> frame) {
    uint32_t size = 0;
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
