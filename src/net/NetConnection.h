#pragma once

#include "core/EngineEvents.h"
#include "engine/object/Actions.h"
#include "engine/web/Socket.h"
#include "net/NetBuffer.h"

#include <algorithm>
#include <optional>

namespace SrpEngine::Modules {

// Base of both clients of the game server. It connects once, and reports the end of the connection once. All of it runs on the main thread.
class NetConnection : public Sys::Object {
    ENGINE_TYPE(NetConnection, Sys::Object)

public:
    ENGINE_DELEGATE_FAMILY(ConnectDelegate, void, bool);
    ENGINE_DELEGATE_FAMILY(DisconnectDelegate, void);
    // Gets the payload, starting with the message id, and its length. The bytes are valid only during the call.
    ENGINE_DELEGATE_FAMILY(ReceiveDelegate, void, std::string_view, int);

    DisconnectDelegate DisconnectEvent;
    ReceiveDelegate ReceiveEvent;
    int ReceiveTimeout = 0, SendTimeout = 0; // kept for their callers; a lost line shows by its errors

    // Reports failure at once if this client has a connection or is making one: a new connection needs a new client.
    void Connect(const std::string& toHost, int toPort, const ConnectDelegate& completeDelegate);
    void StartReceive();                                                 // once per connection; further calls do nothing
    void Disconnect();                                                   // earlier messages are still sent
    void SetReadLength(int length) { readLength = std::max(1, length); } // from the next piece on
    void SetKeepAlive(unsigned onOff, unsigned keepAliveTime, unsigned keepAliveInterval);
    bool IsConnected() const { return socket && socket->IsConnected(); }
    bool IsReceiving() const { return isReceiving; }
    bool IsDone() const; // nothing more comes of it by itself

protected:
    std::string host; // of the last `Connect`
    int port = 0;

    using Task = std::function<void()>;
    using Pieces = std::vector<std::span<const std::byte>>;

    NetConnection(int readLength, bool setsReceiveBuffer) : readLength(readLength), setsReceiveBuffer(setsReceiveBuffer) {}

    virtual void PostTask(Task task) = 0;                         // to the client's own scheduler, which keeps the order of events
    virtual void Arrived(std::span<const std::byte> payload) = 0; // one message, which waits for `DeliverOldest`
    virtual Pieces Queued() const = 0;                            // sent, but not yet given to the socket
    virtual void DropQueue() = 0;
    virtual void Report(EngineEventID, const std::string& /*text*/) {}
    virtual std::span<const std::byte> Unscrambled(std::span<const std::byte> payload) { return payload; } // as listeners get it

    // Passes bytes to the socket, and calls `sent` in a task after it has taken them all. Errors end the connection.
    void Send(std::span<const std::byte> bytes, Task sent);
    void RefuseToSend(); // reports at every call that there is no connection
    void StopReceiving() { isDeaf = true; }

    // Messages wait in the buffer that received them.
    void DeliverOldest();
    std::span<const std::byte> Waiting() const { return read.Unread().first(whole); } // their frames

private:
    int readLength;
    bool setsReceiveBuffer;
    bool isResolving = false, isLost = false, isTelling = false, isReceiving = false, isFull = false, isDeaf = false;
    std::optional<Sockets::Socket> socket;
    NetBuffer read;
    size_t whole = 0; // the bytes of complete frames in it

    void Open(const std::vector<Sockets::Address>& addresses, const ConnectDelegate& done);
    void Receive();
    void Received(const std::string& error, size_t count);
    bool CutFrames();
    void Lose(const std::string& why, const std::string& error = "");
    void LoseInTask(const std::string& error);
    void FreeBuffer();
    void Answer(const ConnectDelegate& done, bool isConnected);
    static void CheckReceiving(const NetConnection* client);
};

} // namespace SrpEngine::Modules
