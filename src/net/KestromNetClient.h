#pragma once

#include "engine/object/Actions.h"
#include "net/NetConnection.h"

#include <deque>

namespace Kestrom {

// The framework's older client for the same server. It reports each message once sent, and delivers everything that has arrived at once.
class NetClient final : public SrpEngine::Modules::NetConnection {
    ENGINE_TYPE(NetClient, NetConnection)

public:
    ENGINE_DELEGATE_FAMILY(SendDelegate, void);

    NetClient() : NetConnection(0x8000, false) {}

    void SendMsg(std::span<const std::byte> data, const SendDelegate& sendDelegate = {});
    void Clear();

private:
    struct Message {
        std::vector<std::byte> frame;
        SendDelegate sent;
    };
    std::deque<Message> queue;
    Message sending;
    bool isSending = false;

    void PostTask(Task task) override;
    void Arrived(std::span<const std::byte> payload) override;
    Pieces Queued() const override;
    void DropQueue() override { queue.clear(); }
    void SendNext();
};

struct NetworkInfo {
    static std::string GetMacAddress() { return Sockets::HardwareAddress(); }
};

} // namespace Kestrom

namespace SrpEngine {
using Kestrom::NetworkInfo;
}
