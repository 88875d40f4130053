#pragma once

#include "engine/object/Values.h"

#include <cstddef>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <sys/socket.h>
#include <vector>

// Connections that never block. `Step` reads and writes once a frame and makes all callbacks; no other call makes any.
namespace Engine::Sockets {

struct Address {
    sockaddr_storage bytes{};
    socklen_t size = 0;
};

// Looks up a name or a literal address, on a thread of its own. `done` gets the addresses, the best one first, or none.
void Resolve(const std::string& host, std::function<void(const std::vector<Address>&)> done);

// Tries the addresses in turn, each for up to 5 seconds. A line that dies silently ends with an error after 15 seconds.
class Socket {
public:
    using Done = std::function<void(const std::string& error, size_t count)>; // "" = no error

    Socket(std::vector<Address> addresses, int port, int receiveBuffer = 0);
    ~Socket() { Close(); }
    Socket(const Socket&) = delete;
    Socket& operator=(const Socket&) = delete;

    void Connect(Done done);
    bool IsConnected() const;
    bool IsBusy() const; // a callback is to come

    // Only one of each at a time. The memory behind the spans must stay valid until the callback or `Close`.
    void Receive(std::span<std::byte> into, Done done); // count 0 = the peer has closed
    void Send(std::vector<std::span<const std::byte>> pieces,
              Done done); // writes at once what the system takes; done when it has the last byte

    // No callback comes after it. What is left of a send under way and then `last` still reach the peer, if it takes them in 2 seconds.
    void Close(std::span<const std::span<const std::byte>> last = {});
    void SetKeepAlive(bool on, unsigned timeMs, unsigned intervalMs);

private:
    struct State;
    std::shared_ptr<State> state; // outlives the socket while a callback runs
    static std::vector<std::weak_ptr<State>> open;

    friend void Step();
};

void Step();
void Finish(float seconds); // when the client quits: waits for what closed sockets still have to send

std::string HardwareAddress(); // of the first interface that has one, "00163E0A1B2C"; else ""

enum class Network { None = 0, Carrier = 1, Other = 2 };
ENGINE_ENUM(Network, None, Carrier, Other)
Network Reachability();

} // namespace Engine::Sockets
