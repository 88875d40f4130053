/*
 * Runs TCP connections without blocking. Connect, Receive and Send store a callback in the
 * socket's State, and the free Step moves each State on and calls back with an error text, empty
 * on success, and a number of bytes. The list of open sockets holds weak pointers and keeps none
 * alive. Close hands the handle and the unsent bytes to a second list, which Step and Finish work
 * off. No lock guards these lists, so such calls belong on one thread; only names are looked up on
 * another.
 */
#include "engine/web/Socket.h"

#include "engine/scene/FrameTasks.h"

#include <algorithm>
#include <arpa/inet.h>
#include <cerrno>
#include <chrono>
#include <cstring>
#include <fcntl.h>
#include <netdb.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <system_error>
#include <thread>
#include <unistd.h>

namespace Engine::Sockets {

namespace {

using Clock = std::chrono::steady_clock;
constexpr auto closingTime = std::chrono::seconds(2);
constexpr auto timeOfAnAddress = std::chrono::seconds(5);
// Used as the limit for unconfirmed data and, in thirds, as the default times of keep-alive: 5000
// ms each.
constexpr int longestSilence = 15'000; // in milliseconds, of a peer that has something to confirm
constexpr size_t piecesACall = 64;

std::string ErrorText(int error) { return std::generic_category().message(error); }
bool IsOnlyBusy(int error) { return error == EAGAIN || error == EWOULDBLOCK || error == EINTR; }

// Bytes in several places, written from the front.
struct Outgoing {
    // Only views: the memory must stay until everything is written, or until Close has copied the
    // rest.
    std::vector<std::span<const std::byte>> pieces;
    size_t first = 0, count = 0; // the piece to go on with; bytes written so far

    bool IsDone() const { return first == pieces.size(); }

    // Writes what the system takes now. Returns an error number, or 0.
    int Write(int handle) {
        // Empty pieces are skipped before the test, so that a list of nothing but empty ones
        // counts as done.
        while (SkipEmpty(), !IsDone()) {
            iovec parts[piecesACall];
            const size_t number = std::min(pieces.size() - first, piecesACall);
            for (size_t i = 0; i < number; ++i) parts[i] = {const_cast<std::byte*>(pieces[first + i].data()), pieces[first + i].size()};
            msghdr message{};
            message.msg_iov = parts;
            message.msg_iovlen = number;
            // Without MSG_NOSIGNAL, writing to a connection that the peer has closed would raise
            // SIGPIPE, which ends the process by default.
            const ssize_t written = sendmsg(handle, &message, MSG_NOSIGNAL | MSG_DONTWAIT);
            if (written < 0) return IsOnlyBusy(errno) ? 0 : errno;
            Take(static_cast<size_t>(written));
        }
        return 0;
    }

private:
    void SkipEmpty() {
        while (first < pieces.size() && pieces[first].empty()) ++first;
    }
    // Moves on by what was written, which may end inside a piece. With pieces of 10 and 20 bytes
    // and 15 written, the first is used up and the second keeps its last 15.
    void Take(size_t bytes) {
        count += bytes;
        while (bytes > 0) {
            const size_t part = std::min(bytes, pieces[first].size());
            pieces[first] = pieces[first].subspan(part);
            bytes -= part;
            SkipEmpty();
        }
    }
};

// A closed socket that still has bytes to send. Closing it at once would lose them if bytes of the peer wait unread.
struct Closing {
    int handle;
    // What rest points into, so it must not change once rest is set.
    std::vector<std::byte> bytes;
    Outgoing rest;
    Clock::time_point end;
    bool isShut = false;

    // True when nothing is left to do.
    bool Step() {
        // Ends at the deadline or at an error of the connection, even if bytes are left.
        if (Clock::now() > end || rest.Write(handle) != 0) return true;
        if (!rest.IsDone()) return false;
        // Done once, after the last byte: it tells the peer that no more comes, while reading
        // stays possible.
        if (!std::exchange(isShut, true)) shutdown(handle, SHUT_WR);
        std::byte dropped[65536];
        ssize_t count = 1;
        // At most 64 reads of 64 KiB, thus 4 MiB a step, so that a busy peer cannot hold up the
        // caller.
        for (int i = 0; i < 64 && count > 0; ++i) count = recv(handle, dropped, sizeof dropped, MSG_DONTWAIT); // the peer may never stop
        // 0 means that the peer has ended its side too; an error other than a busy one also ends
        // the wait.
        return count == 0 || (count < 0 && !IsOnlyBusy(errno));
    }
};

std::vector<std::unique_ptr<Closing>> closing;

void StepClosing() {
    std::erase_if(closing, [](const std::unique_ptr<Closing>& one) {
        const bool isDone = one->Step();
        if (isDone) close(one->handle);
        return isDone;
    });
}

} // namespace

struct Socket::State {
    int handle = -1;
    std::vector<Address> addresses;
    size_t nextAddress = 0;
    Clock::time_point addressEnd;
    int receiveBuffer = 0;
    struct {
        bool isOn = true;
        unsigned timeMs = longestSilence / 3, intervalMs = longestSilence / 3;
    } keepAlive;
    bool isConnected = false;
    Done connected, received, sent;
    std::span<std::byte> into;
    Outgoing outgoing;
    // The first value is an error but not EINPROGRESS, so that StepConnect begins with the first
    // address at once. It is also what is reported if there are no addresses.
    int connectError = EADDRNOTAVAIL, sendError = 0; // EINPROGRESS while an address has not answered

    void SetKeepAlive() const;
    void Step();

private:
    static void Finish(Done& done, int error, size_t count) {
        const Done call = std::exchange(done, nullptr); // it may start the next one
        call(error ? ErrorText(error) : "", count);
    }
    int Begin(const Address& address);
    int Answer() const;
    void StepConnect();
    void StepReceive();
    void StepSend();
};

std::vector<std::weak_ptr<Socket::State>> Socket::open;

int Socket::State::Begin(const Address& address) {
    // The socket of the address that failed before.
    if (handle >= 0) close(handle);
    handle = socket(address.bytes.ss_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (handle < 0) return errno;
    // Set before connecting, as the window scale is settled in the handshake.
    if (receiveBuffer > 0) setsockopt(handle, SOL_SOCKET, SO_RCVBUF, &receiveBuffer, sizeof receiveBuffer);
    setsockopt(handle, IPPROTO_TCP, TCP_USER_TIMEOUT, &longestSilence, sizeof longestSilence);
    SetKeepAlive();
    addressEnd = Clock::now() + timeOfAnAddress;
    // A socket that does not block normally gives EINPROGRESS here, and Answer finds out the rest.
    return connect(handle, reinterpret_cast<const sockaddr*>(&address.bytes), address.size) == 0 ? 0 : errno;
}

int Socket::State::Answer() const {
    pollfd wanted{handle, POLLOUT, 0};
    // Looks without waiting. The time limit holds only if there are several addresses; a single
    // one is left to the system's own limit.
    if (poll(&wanted, 1, 0) <= 0) return addresses.size() > 1 && Clock::now() > addressEnd ? ETIMEDOUT : EINPROGRESS;
    int error = 0;
    socklen_t size = sizeof error;
    // Being writable does not mean being connected: this tells how the attempt ended, with 0 for
    // success.
    getsockopt(handle, SOL_SOCKET, SO_ERROR, &error, &size);
    return error;
}

// Tries the addresses in order until one connects or is pending. If the first of two is refused,
// the second is begun in the same step. The callback comes once, with the error of the last
// attempt if all have failed.
void Socket::State::StepConnect() {
    if (connectError == EINPROGRESS) connectError = Answer();
    while (connectError && connectError != EINPROGRESS && nextAddress < addresses.size()) connectError = Begin(addresses[nextAddress++]);
    if (connectError == EINPROGRESS) return;
    isConnected = connectError == 0;
    Finish(connected, connectError, 0);
}

void Socket::State::SetKeepAlive() const {
    const auto set = [this](int level, int option, int value) { setsockopt(handle, level, option, &value, sizeof value); };
    // The system counts in whole seconds, so this rounds up, to 1 at least: 0 gives 1, 5000 gives
    // 5 and 5001 gives 6.
    const auto seconds = [](unsigned ms) { return static_cast<int>(std::max(1u, (ms + 999) / 1000)); };
    set(SOL_SOCKET, SO_KEEPALIVE, keepAlive.isOn);
    if (!keepAlive.isOn) return;
    set(IPPROTO_TCP, TCP_KEEPIDLE, seconds(keepAlive.timeMs));
    set(IPPROTO_TCP, TCP_KEEPINTVL, seconds(keepAlive.intervalMs));
}

// The end of the peer's data is reported as 0 bytes without an error, and the socket no longer
// counts as connected. The target must therefore not be empty, as reading into it would give 0 as
// well.
void Socket::State::StepReceive() {
    const ssize_t count = recv(handle, into.data(), into.size(), MSG_DONTWAIT);
    if (count < 0 && IsOnlyBusy(errno)) return;
    const int error = count < 0 ? errno : 0;
    if (count <= 0) isConnected = false;
    Finish(received, error, count < 0 ? 0 : static_cast<size_t>(count));
}

void Socket::State::StepSend() {
    if (!sendError) sendError = outgoing.Write(handle);
    // A part is written; the callback waits until all of it is.
    if (!sendError && !outgoing.IsDone()) return;
    if (sendError) isConnected = false;
    Finish(sent, sendError, outgoing.count);
}

// The handle is tested anew before each part, as a callback may have closed the socket.
void Socket::State::Step() {
    if (connected) StepConnect();
    if (handle >= 0 && sent) StepSend();
    if (handle >= 0 && received) StepReceive();
}

Socket::Socket(std::vector<Address> addresses, int port, int receiveBuffer) : state(std::make_shared<State>()) {
    if (port < 0 || port > 0xFFFF) throw std::out_of_range("there is no port " + std::to_string(port));
    for (Address& address : addresses) {
        // The port has its place by the address family, and in network byte order.
        if (address.bytes.ss_family == AF_INET6)
            reinterpret_cast<sockaddr_in6&>(address.bytes).sin6_port = htons(static_cast<uint16_t>(port));
        else
            reinterpret_cast<sockaddr_in&>(address.bytes).sin_port = htons(static_cast<uint16_t>(port));
    }
    state->addresses = std::move(addresses);
    state->receiveBuffer = receiveBuffer;
    open.push_back(state);
}

// Only stores the callback; the next Step begins the first attempt.
void Socket::Connect(Done done) { state->connected = std::move(done); }

bool Socket::IsConnected() const { return state->isConnected; }
bool Socket::IsBusy() const { return state->connected || state->received || state->sent; }

void Socket::Receive(std::span<std::byte> into, Done done) {
    if (!state->isConnected) throw std::system_error(ENOTCONN, std::generic_category());
    state->into = into;
    state->received = std::move(done);
}

void Socket::Send(std::vector<std::span<const std::byte>> pieces, Done done) {
    if (!state->isConnected) throw std::system_error(ENOTCONN, std::generic_category());
    state->outgoing = {std::move(pieces)};
    // Writes at once what the system takes. Even if that is all, or fails, the callback comes only
    // from a later Step, never from within this call.
    state->sendError = state->outgoing.Write(state->handle);
    state->sent = std::move(done);
}

// Drops the callbacks without calling them. If the connection still works, unsent bytes and then
// the last ones are copied, so the caller's memory may go after this call. The handle then lives
// on among the closing sockets for up to closingTime.
void Socket::Close(std::span<const std::span<const std::byte>> last) {
    state->connected = nullptr;
    if (state->handle < 0) return;
    const int handle = std::exchange(state->handle, -1);
    auto rest = std::make_unique<Closing>();
    if (state->isConnected && !state->sendError) {
        const auto& outgoing = state->outgoing;
        for (size_t i = outgoing.first; i < outgoing.pieces.size(); ++i)
            rest->bytes.insert(rest->bytes.end(), outgoing.pieces[i].begin(), outgoing.pieces[i].end());
        for (const auto piece : last) rest->bytes.insert(rest->bytes.end(), piece.begin(), piece.end());
    }
    const bool wasConnected = std::exchange(state->isConnected, false);
    state->received = state->sent = nullptr;
    // Nothing can be sent on a connection that was not made or has ended, so the handle needs no
    // grace.
    if (!wasConnected) {
        close(handle);
        return;
    }
    rest->handle = handle;
    rest->rest.pieces = {rest->bytes};
    rest->end = Clock::now() + closingTime;
    closing.push_back(std::move(rest));
    StepClosing();
}

void Socket::SetKeepAlive(bool on, unsigned timeMs, unsigned intervalMs) {
    // Kept as well as applied, since Begin makes a new socket for each address and sets this
    // again.
    state->keepAlive = {on, timeMs, intervalMs};
    state->SetKeepAlive();
}

void Step() {
    auto& open = Socket::open;
    std::erase_if(open, [](const auto& one) { return one.expired(); });
    // By index, as a new socket may move the list's memory. The locked pointer keeps a State alive
    // through its own callbacks.
    for (size_t i = 0; i < open.size(); ++i) // callbacks may open others
        if (const auto state = open[i].lock()) state->Step();
    if (!closing.empty()) StepClosing();
}

// Gives closing sockets up to this many seconds to send their rest, then closes what remains
// regardless.
void Finish(float seconds) {
    const auto end = Clock::now() + std::chrono::duration<float>(seconds);
    while (StepClosing(), !closing.empty() && Clock::now() < end) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    for (const auto& one : closing) close(one->handle);
    closing.clear();
}

// Names.

static std::vector<Address> LookUp(const std::string& host) {
    addrinfo wanted{};
    wanted.ai_socktype = SOCK_STREAM;
    wanted.ai_flags = AI_ADDRCONFIG; // no address of a kind that this device cannot reach
    addrinfo* found = nullptr;
    if (getaddrinfo(host.c_str(), nullptr, &wanted, &found) != 0) {
        wanted.ai_flags = 0; // a device with nothing but its loopback
        // A name that cannot be found gives an empty list rather than an error; a socket made from
        // it fails with EADDRNOTAVAIL.
        if (getaddrinfo(host.c_str(), nullptr, &wanted, &found) != 0) return {};
    }
    std::vector<Address> addresses;
    for (const addrinfo* one = found; one; one = one->ai_next) {
        Address& address = addresses.emplace_back();
        // Copied, as the list is freed below.
        std::memcpy(&address.bytes, one->ai_addr, one->ai_addrlen);
        address.size = one->ai_addrlen;
    }
    freeaddrinfo(found);
    return addresses;
}

// The lookup can block for long, so it has a thread of its own. It ends before the task is posted,
// and only the callback runs on the main thread.
void Resolve(const std::string& host, std::function<void(const std::vector<Address>&)> done) {
    std::thread([host, done = std::move(done)]() mutable {
        // The callback travels with the task, so that the main thread runs and ends it.
        MainThread().PostTask([addresses = LookUp(host), done = std::move(done)] { done(addresses); });
    }).detach();
}

} // namespace Engine::Sockets
