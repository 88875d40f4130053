/*
 * Takes a connection from the name lookup to its loss. `Connect` resolves the host and opens the
 * socket. `StartReceive` begins a cycle: `Receive` asks for one piece, `Received` stores it, and
 * `CutFrames` announces complete frames through `Arrived` before the next piece is requested.
 * Frames stay in `read` until the derived client calls `DeliverOldest`, so `whole` must equal the
 * bytes of the undelivered ones. Errors on an open connection and `Disconnect` end in `Lose`;
 * socket callbacks reach it through a task.
 */
#include "net/NetConnection.h"

#include "engine/object/Type.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "engine/scene/FrameTasks.h"

namespace SrpEngine::Modules {

static constexpr size_t mostWaiting = 16 << 20; // bytes

ENGINE_DESCRIBE(NetConnection) {}

void NetConnection::Connect(const std::string& toHost, int toPort, const ConnectDelegate& completeDelegate) {
    host = toHost;
    port = toPort;
    // `socket` keeps its value after a failed or lost connection, so this refuses further attempts
    // then, too. Only a lookup without addresses leaves no socket behind and allows another try.
    // The refusal is given before `Connect` returns, while `Open` answers in a task.
    if (socket || isResolving) {
        if (completeDelegate) completeDelegate(false);
        return;
    }
    isResolving = true;
    Sockets::Resolve(host, [self = Ref<NetConnection>(this), completeDelegate](const std::vector<Sockets::Address>& addresses) {
        self->isResolving = false;
        self->Open(addresses, completeDelegate);
    });
}

void NetConnection::Open(const std::vector<Sockets::Address>& addresses, const ConnectDelegate& done) {
    if (addresses.empty()) {
        Debug::LogError("[NetClient]Connect failed: can not resolve DNS.");
        return Answer(done, false);
    }
    const auto fail = [this, done](const std::string& error) {
        Debug::LogError("[NetClient]Connect failed: " + error);
        if (socket) socket->Close(); // the caller may keep the client
        Answer(done, false);
    };
    try {
        socket.emplace(addresses, port, setsReceiveBuffer ? readLength : 0);
        isLost = false; // it may have been refused to send before
        Report(EngineEventID::SOCKET_CONNECT_BEGIN, "");
        socket->Connect([this, done, fail](const std::string& error, size_t) {
            if (!error.empty()) return fail(error);
            Report(EngineEventID::SOCKET_CONNECT_SUCC, "");
            constexpr float longEnough = 5; // seconds, for scripts that get ready
            // The weak reference keeps this delay from prolonging the client's life;
            // `CheckReceiving` accepts null for a client that is gone.
            MainThread().Delay([client = WeakRef<NetConnection>(this)] { CheckReceiving(client.Get()); }, longEnough);
            Answer(done, true);
        });
    } catch (const std::exception& error) {
        fail(error.what());
    }
}

void NetConnection::Answer(const ConnectDelegate& done, bool isConnected) {
    if (done) PostTask([done, isConnected] { Raise(done, isConnected); });
}

void NetConnection::CheckReceiving(const NetConnection* client) {
    if (!client || !client->IsConnected() || client->isReceiving || !(client->ReceiveEvent || client->DisconnectEvent)) return;
    Debug::LogWarning(Format("[NetClient]there is a line to {0}:{1}, but its listeners hear nothing before StartReceive is called",
                             client->host, client->port));
}

void NetConnection::StartReceive() {
    // `Received` comes here for each further piece, too. It has cleared `isReceiving` by then, so
    // the guard stops only calls made while receiving is already under way.
    if (isReceiving && IsConnected()) return;
    try {
        if (!IsConnected()) throw std::runtime_error("there is no connection"); // before the buffer moves
        Receive();
    } catch (const std::exception& error) {
        const std::string text = std::string("[NetClient]Socket receive: ") + error.what();
        Debug::LogError(text);
        Lose(text, text);
    }
}

void NetConnection::Receive() {
    isReceiving = true;
    // At 16 MiB of undelivered frames no piece is requested, yet `isReceiving` stays true, so
    // `StartReceive` does not request one either. `DeliverOldest` calls this again after each
    // delivery while `isFull` is set, and receiving resumes once `whole` is below the limit.
    isFull = whole >= mostWaiting;
    if (isFull) return; // the server waits, too, until some are delivered
    socket->Receive(read.Prepare(static_cast<size_t>(readLength)),
                    [this](const std::string& error, size_t count) { Received(error, count); });
}

void NetConnection::Received(const std::string& error, size_t count) {
    isReceiving = false;
    if (!error.empty()) {
        Debug::LogError("Socket receive: " + error);
        return LoseInTask("Socket receive: " + error);
    }
    if (count == 0) return LoseInTask("Socket receive: length小于0");
    read.Submit(count);
    // For a deaf client the cycle ends here: the piece is not cut into frames, and no other is
    // requested.
    if (!isDeaf && CutFrames()) StartReceive();
}

bool NetConnection::CutFrames() {
    // The first `whole` bytes are frames already announced, so the search starts behind them. A
    // piece may hold several frames or end inside one: of 10 new bytes with a length of 3 in
    // front, 7 form a frame, and the other 3 wait because they are too few for a prefix.
    for (auto rest = read.Unread().subspan(whole); rest.size() >= NetFrame::PrefixSize; rest = read.Unread().subspan(whole)) {
        const uint32_t size = NetFrame::PayloadSize(rest);
        if (size > NetFrame::LongestPayload) {
            const std::string text = "Socket receive: a message of " + std::to_string(size) + " bytes";
            Debug::LogError(text);
            LoseInTask(text);
            return false;
        }
        // The loop condition ensures at least 4 bytes, so the subtraction cannot wrap.
        if (rest.size() - NetFrame::PrefixSize < size) break;
        // Counted before `Arrived`, so that `Waiting()` already includes the frame during that
        // call.
        whole += NetFrame::PrefixSize + size;
        Arrived(rest.subspan(NetFrame::PrefixSize, size));
    }
    return true;
}

void NetConnection::DeliverOldest() {
    // Needs a complete frame at the front. Both clients see to that by delivering at most once for
    // each `Arrived`.
    const auto payload = Waiting().subspan(NetFrame::PrefixSize, NetFrame::PayloadSize(Waiting()));
    try {
        if (ReceiveEvent) {
            const auto message = Unscrambled(payload);
            ReceiveEvent(std::string_view(reinterpret_cast<const char*>(message.data()), message.size()), static_cast<int>(message.size()));
        }
    } catch (const std::exception& error) {
        Debug::LogError(std::string("[NetClient]ProcessReadBuffer, Exception, ") + error.what());
    }
    // The payload lies in the buffer, so it is consumed only after the listeners return. This also
    // happens after an exception, or the same message would be delivered again.
    read.Consume(NetFrame::PrefixSize + payload.size());
    whole -= NetFrame::PrefixSize + payload.size();
    FreeBuffer();
    // When everything is read, the next bytes go to the start of the buffer, which is still in the cache.
    if (isReceiving && IsConnected() && (isFull || read.Unread().empty())) Receive();
}

// Frees the buffer after the connection is lost and everything is delivered. Scripts may keep a client long after that.
void NetConnection::FreeBuffer() {
    // Bytes of an incomplete frame go as well, since the rest of it can no longer come.
    if (isLost && whole == 0) read = {};
}

void NetConnection::Send(std::span<const std::byte> bytes, Task sent) {
    try {
        socket->Send({bytes}, [this, sent = std::move(sent)](const std::string& error, size_t) {
            if (error.empty()) return PostTask([self = Ref<NetConnection>(this), sent] { sent(); });
            Debug::LogError("[NetClient]SendCallback, Socket send: " + error);
            LoseInTask("[NetClient]send error: " + error);
        });
    } catch (const std::exception& error) {
        Debug::LogError(std::string("[NetClient]Socket send error: ") + error.what());
        const std::string text = std::string("[NetClient]send error: ") + error.what();
        Lose(text, text);
    }
}

void NetConnection::RefuseToSend() {
    // While `DisconnectEvent` is raised, `isLost` stays true and `Lose` returns at once. Otherwise
    // a listener that sends a message would raise the event again from within itself, without end.
    isLost = isTelling; // every refused message reports the loss again, except those sent from within `DisconnectEvent`
    Lose("Socket Is Not Connect");
}

void NetConnection::LoseInTask(const std::string& error) {
    // The error is reported at once, while closing the socket and raising the event wait for a
    // task, behind those posted earlier to the same scheduler.
    Report(EngineEventID::SOCKET_CONNECT_ERROR, error);
    PostTask([self = Ref<NetConnection>(this)] { self->Lose(""); });
}

// Sending and receiving may both fail. Only the first failure is reported.
void NetConnection::Lose(const std::string& why, const std::string& error) {
    if (std::exchange(isLost, true)) return;
    Report(EngineEventID::SOCKET_CONNECT_CLOSE, why);
    if (!error.empty()) Report(EngineEventID::SOCKET_CONNECT_ERROR, error);
    if (socket) socket->Close();
    // Undelivered frames keep the buffer; the last `DeliverOldest` then frees it.
    FreeBuffer();
    isTelling = true;
    Raise(DisconnectEvent);
    isTelling = false;
}

void NetConnection::Disconnect() {
    if (!IsConnected()) return;
    // The pieces point into the queue's own memory, so the queue may be emptied only after `Close`
    // has been given them.
    socket->Close(Queued());
    DropQueue();
    Lose("DisConnect");
}

bool NetConnection::IsDone() const { return isDeaf || !(isResolving || (socket && socket->IsBusy()) || whole > 0); }

void NetConnection::SetKeepAlive(unsigned onOff, unsigned keepAliveTime, unsigned keepAliveInterval) {
    // Without a socket the settings are not remembered, so a call before `Open` has made one has
    // no effect.
    if (socket) socket->SetKeepAlive(onOff != 0, keepAliveTime, keepAliveInterval);
}

} // namespace SrpEngine::Modules
