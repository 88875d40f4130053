/*
 * Passes script handlers on to a client's events and combines payloads with one repeating key by
 * XOR. As XOR with the same key undoes itself, `Scramble` serves both directions.
 */
#include "net/MessageScrambling.h"

#include "engine/data/Digest.h"
#include "engine/object/Type.h"

namespace SrpEngine::Modules {

namespace {

constexpr size_t keyLength = 256;
constexpr std::byte keyFrameStart[] = {std::byte{0xFF}, std::byte{0xFF}, std::byte{0}, std::byte{0}};

} // namespace

NetClient::ReceiveDelegate MessageScrambling::ListenMessage(NetClient& client, const ReceiveMessageDelegate& receiveDelegate) {
    const NetClient::ReceiveDelegate added(receiveDelegate.List());
    client.ReceiveEvent += added;
    return added;
}

NetClient::DisconnectDelegate MessageScrambling::ListenDisconnect(NetClient& client, const NetClient::DisconnectDelegate& handler) {
    client.DisconnectEvent += handler;
    return handler;
}

void MessageScrambling::TrySendEncryptKeyToServer(NetClient& client) {
    if (!isNeedEncryptMsg) return;
    // Bytes of 0xFF are skipped, so one round may yield fewer than 256; the loop draws again until
    // the key is full. A full key is sent again as it is.
    while (key.size() < keyLength) // 255 never occurs in a key
        for (const char byte : Digest::RandomBytes(keyLength))
            if (byte != '\xFF' && key.size() < keyLength) key.push_back(static_cast<std::byte>(byte));
    std::vector<std::byte> message(std::begin(keyFrameStart), std::end(keyFrameStart));
    message.insert(message.end(), key.begin(), key.end());
    // Goes to `SendMsg` directly, as the key must arrive unscrambled.
    client.SendMsg(message);
}

void MessageScrambling::TrySendEncryptMsg(NetClient& client, std::span<const std::byte> data) {
    // One buffer can serve all calls because `SendMsg` copies the bytes into its queue before it
    // returns.
    static std::vector<std::byte> scrambled;
    client.SendMsg(Scramble(data, scrambled));
}

std::span<const std::byte> MessageScrambling::Scramble(std::span<const std::byte> data, std::vector<std::byte>& memory) {
    if (!isNeedEncryptMsg || key.empty()) return data;
    memory.resize(data.size());
    // Each message starts at key[0] again, and byte 256 uses key[0] once more.
    for (size_t i = 0; i < data.size(); ++i) memory[i] = data[i] ^ key[i % keyLength];
    return memory;
}

} // namespace SrpEngine::Modules
