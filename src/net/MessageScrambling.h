#pragma once

#include "engine/object/Actions.h"
#include "net/NetClient.h"

namespace SrpEngine::Modules {

// Lets scripts listen to messages and, if they like, scramble payloads: each byte is combined with a key that the server gets once. This
// hides nothing from anybody who listens from the start.
struct MessageScrambling {
    // Gets the message as text of exactly its length.
    ENGINE_DELEGATE_FAMILY(ReceiveMessageDelegate, void, std::string_view, int);

    // Both return the handler that was added to the client's event.
    static NetClient::ReceiveDelegate ListenMessage(NetClient& client, const ReceiveMessageDelegate& receiveDelegate);
    static NetClient::DisconnectDelegate ListenDisconnect(NetClient& client, const NetClient::DisconnectDelegate& handler);
    static void UnlistenMessage(NetClient& client, const NetClient::ReceiveDelegate& handle) { client.ReceiveEvent -= handle; }
    static void UnlistenDisconnect(NetClient& client, const NetClient::DisconnectDelegate& handle) { client.DisconnectEvent -= handle; }

    // Switch and key are shared by all clients and both directions.
    static void SetIsNeedEncryptMsg(bool isNeeded) { isNeedEncryptMsg = isNeeded; }
    static void TrySendEncryptKeyToServer(NetClient& client); // makes the key if there is none
    static void TrySendEncryptMsg(NetClient& client, std::span<const std::byte> data);
    static void ClearEncryptKey() { key.clear(); }

private:
    friend class NetClient;
    static inline bool isNeedEncryptMsg = false;
    static inline std::vector<std::byte> key;

    // Returns the bytes scrambled or unscrambled, or unchanged while scrambling is off. Changed bytes are stored in `memory`.
    static std::span<const std::byte> Scramble(std::span<const std::byte> data, std::vector<std::byte>& memory);
};

} // namespace SrpEngine::Modules
