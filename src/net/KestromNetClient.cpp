/*
 * Sends queued messages one at a time, the end of one send starting the next, and posts one
 * delivery task for each message that arrives.
 */
#include "net/KestromNetClient.h"

#include "core/Scheduler.h"

namespace Kestrom {

ENGINE_DESCRIBE(NetClient) {}

void NetClient::PostTask(Task task) { Scheduler::PostTask(std::move(task)); }

void NetClient::SendMsg(std::span<const std::byte> data, const SendDelegate& sendDelegate) {
    if (!IsConnected()) return RefuseToSend();
    SrpEngine::Modules::NetFrame::Append(queue.emplace_back(Message{{}, sendDelegate}).frame, data);
    if (!isSending) SendNext();
}

void NetClient::SendNext() {
    isSending = !queue.empty() && IsConnected();
    if (!isSending) return;
    sending = std::move(queue.front());
    queue.pop_front();
    Send(sending.frame, [this] {
        // The callback is taken out of `sending` before it runs. `isSending` is still true then,
        // so a message sent from within it is only queued, and the `SendNext` below picks it up.
        Raise(std::exchange(sending.sent, {}));
        SendNext();
    });
}

void NetClient::Arrived(std::span<const std::byte> /*payload*/) {
    PostTask([self = Ref<NetClient>(this)] { self->DeliverOldest(); });
}

NetClient::Pieces NetClient::Queued() const {
    Pieces pieces;
    for (const Message& message : queue) pieces.push_back(message.frame);
    return pieces;
}

void NetClient::Clear() {
    DisconnectEvent = nullptr;
    ReceiveEvent = nullptr;
    StopReceiving();
}

} // namespace Kestrom
