#include "net/NetConnection.h"

#include "engine/object/Type.h"
#include "engine/platform/Debug.h"

namespace SrpEngine::Modules {

ENGINE_DESCRIBE(NetConnection) {}

void NetConnection::Connect(const std::string& toHost, int toPort, const ConnectDelegate& completeDelegate) {
    host = toHost;
    port = toPort;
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
        Answer(done, false);
    };
    try {
        socket.emplace(addresses.front(), port, setsReceiveBuffer ? readLength : 0);
        isLost = false; // it may have been refused to send before
        Report(EngineEventID::SOCKET_CONNECT_BEGIN, "");
        socket->Connect([this, done, fail](const std::string& error, size_t) {
            if (!error.empty()) return fail(error);
            Report(EngineEventID::SOCKET_CONNECT_SUCC, "");
            Answer(done, true);
        });
    } catch (const std::exception& error) {
        fail(error.what());
    }
}

void NetConnection::Answer(const ConnectDelegate& done, bool isConnected) {
    if (done) PostTask([done, isConnected] { done(isConnected); });
}

void NetConnection::StartReceive() {
    try {
        if (!socket) throw std::runtime_error("there is no connection");
        socket->Receive(read.Prepare(static_cast<size_t>(readLength)),
                        [this](const std::string& error, size_t count) { Received(error, count); });
    } catch (const std::exception& error) {
        const std::string text = std::string("[NetClient]Socket receive: ") + error.what();
        Debug::LogError(text);
        Lose(text, text);
    }
}

void NetConnection::Received(const std::string& error, size_t count) {
    if (!error.empty()) {
        Debug::LogError("Socket receive: " + error);
        return LoseInTask("Socket receive: " + error);
    }
    if (count == 0) return LoseInTask("Socket receive: length小于0");
    read.Submit(count);
    if (!isDeaf && CutFrames()) StartReceive();
}

bool NetConnection::CutFrames() {
    for (auto unread = read.Unread(); unread.size() >= NetFrame::PrefixSize; unread = read.Unread()) {
        const uint32_t size = NetFrame::PayloadSize(unread);
        if (size > NetFrame::LongestPayload) {
            const std::string text = "Socket receive: a message of " + std::to_string(size) + " bytes";
            Debug::LogError(text);
            LoseInTask(text);
            return false;
        }
        if (unread.size() - NetFrame::PrefixSize < size) break;
        TakePayload(unread.subspan(NetFrame::PrefixSize, size));
        read.Consume(NetFrame::PrefixSize + size);
    }
    return true;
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
    isLost = false; // each message that is lost for want of a connection tells so again
    Lose("Socket Is Not Connect");
}

void NetConnection::LoseInTask(const std::string& error) {
    Report(EngineEventID::SOCKET_CONNECT_ERROR, error);
    PostTask([self = Ref<NetConnection>(this)] { self->Lose(""); });
}

// Sending and receiving may both fail: the first one tells.
void NetConnection::Lose(const std::string& why, const std::string& error) {
    if (std::exchange(isLost, true)) return;
    Report(EngineEventID::SOCKET_CONNECT_CLOSE, why);
    if (!error.empty()) Report(EngineEventID::SOCKET_CONNECT_ERROR, error);
    if (socket) socket->Close();
    Raise(DisconnectEvent);
}

void NetConnection::Disconnect() {
    if (!IsConnected()) return;
    socket->Close(Queued());
    DropQueue();
    Lose("DisConnect");
}

void NetConnection::SetKeepAlive(unsigned onOff, unsigned keepAliveTime, unsigned keepAliveInterval) {
    if (socket) socket->SetKeepAlive(onOff != 0, keepAliveTime, keepAliveInterval);
}

void NetConnection::RaiseReceived(const ReceiveDelegate& event, std::span<const std::byte> payload) {
    if (!event) return;
    try {
        event(std::string_view(reinterpret_cast<const char*>(payload.data()), payload.size()), static_cast<int>(payload.size()));
    } catch (const std::exception& error) {
        Debug::LogError(std::string("[NetClient]ProcessReadBuffer, Exception, ") + error.what());
    }
}

} // namespace SrpEngine::Modules
