/*
 * Plays the far end of a TCP connection with blocking sockets. It listens from its construction on
 * and holds at most one accepted connection, so `Accept` must come before sending and receiving;
 * -1 stands for none.
 */
#include "support/LinePeer.h"

#include <arpa/inet.h>
#include <linux/filter.h>
#include <netinet/in.h>
#include <poll.h>
#include <stdexcept>
#include <sys/socket.h>
#include <unistd.h>
#include <utility>

LinePeer::LinePeer(const char* at, int wantedPort) {
    listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<uint16_t>(wantedPort));
    inet_pton(AF_INET, at, &address.sin_addr);
    socklen_t size = sizeof address;
    if (bind(listener, reinterpret_cast<sockaddr*>(&address), size) != 0 || listen(listener, 8) != 0) throw std::runtime_error("no server");
    // For port 0 the kernel has picked one by now, which is read back here.
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
    port = ntohs(address.sin_port);
}

LinePeer::~LinePeer() {
    Close();
    close(listener);
}

bool LinePeer::IsCalled() const {
    pollfd caller{listener, POLLIN, 0};
    // A timeout of 0 just looks, without waiting.
    return poll(&caller, 1, 0) > 0;
}

void LinePeer::Accept() {
    Close();
    connection = accept4(listener, nullptr, nullptr, SOCK_CLOEXEC);
    const timeval patience{60, 0};
    setsockopt(connection, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
}

void LinePeer::Send(std::string_view bytes) {
    while (!bytes.empty()) {
        // The kernel may take only a part, hence the loop. Without the flag, a line that the other
        // side has closed would end the program by SIGPIPE.
        const ssize_t sent = send(connection, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (sent <= 0) return;
        bytes.remove_prefix(static_cast<size_t>(sent));
    }
}

std::string LinePeer::Receive(size_t count) {
    std::string bytes(count, 0);
    size_t received = 0;
    // Also stops at an error or when the patience is over, and what came until then is returned.
    for (ssize_t got; received < count && (got = recv(connection, bytes.data() + received, count - received, 0)) > 0;)
        received += static_cast<size_t>(got);
    bytes.resize(received);
    return bytes;
}

std::string LinePeer::ReceiveAll() {
    std::string bytes;
    for (std::string part; part = Receive(65536), !part.empty(); bytes += part) {
    }
    return bytes;
}

void LinePeer::Cut() {
    // Lingering for 0 seconds makes `close` throw away unsent bytes and send a reset.
    const linger atOnce{1, 0};
    if (connection >= 0) setsockopt(connection, SOL_SOCKET, SO_LINGER, &atOnce, sizeof atOnce);
    Close();
}

void LinePeer::Close() {
    if (connection >= 0) close(std::exchange(connection, -1));
}

void LinePeer::FallSilent() {
    // Keeping 0 bytes of a packet drops it before TCP sees it, so neither an acknowledgement nor a
    // reset goes back. On the listener, it leaves new calls unanswered as well.
    sock_filter dropAll[] = {BPF_STMT(BPF_RET | BPF_K, 0)};
    const sock_fprog program{1, dropAll};
    for (const int end : {listener, connection})
        if (end >= 0 && setsockopt(end, SOL_SOCKET, SO_ATTACH_FILTER, &program, sizeof program) != 0) throw std::runtime_error("no filter");
}
