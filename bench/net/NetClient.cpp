#include "net/NetClient.h"
#include "Benchmark.h"
#include "engine/scene/FrameTasks.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

using namespace SrpEngine::Modules;
using namespace Engine;

namespace {

bool Read(int line, char* into, size_t count) {
    for (ssize_t got; count > 0; into += got, count -= static_cast<size_t>(got))
        if ((got = recv(line, into, count, 0)) <= 0) return false;
    return true;
}

// Sends every frame back.
class Echo {
public:
    Echo() {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        bind(listener, reinterpret_cast<sockaddr*>(&address), size);
        listen(listener, 2);
        getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
        port = ntohs(address.sin_port);
        for (std::thread& thread : threads) thread = std::thread([this] { Serve(accept(listener, nullptr, nullptr)); });
    }
    ~Echo() {
        for (std::thread& thread : threads) thread.join();
        close(listener);
    }
    int port = 0;

private:
    int listener = socket(AF_INET, SOCK_STREAM, 0);
    std::thread threads[2];

    static void Serve(int line) {
        std::vector<char> frame(4);
        while (Read(line, frame.data(), 4)) {
            const size_t size = NetFrame::PayloadSize(std::as_bytes(std::span(frame)));
            frame.resize(4 + size);
            if (!Read(line, frame.data() + 4, size) || send(line, frame.data(), frame.size(), 0) <= 0) break;
        }
        close(line);
    }
};

// One message there and back at a time: the client, its frames stepped without waiting, against a blocking socket.
void Compare(Benchmark& benchmark, size_t size) {
    Echo echo;
    static int answers;
    answers = 0;
    const auto step = [] { MainThread().Step(), Sockets::Step(), SRPScheduler::Instance().Step(); };
    const Ref<NetClient> client = New<NetClient>();
    client->ReceiveEvent += NetClient::ReceiveDelegate([](std::string_view, int) { ++answers; });
    client->Connect("127.0.0.1", echo.port, {});
    while (!client->IsConnected()) step();
    client->StartReceive();

    const int line = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<uint16_t>(echo.port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    if (connect(line, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0) return;

    const std::vector<std::byte> payload(size);
    std::vector<std::byte> frame;
    NetFrame::Append(frame, payload);
    std::vector<char> answer(frame.size());
    benchmark.Compare(
        [&] {
            const int before = answers;
            client->SendMsg(payload);
            while (answers == before) step();
        },
        [&] {
            send(line, frame.data(), frame.size(), 0);
            Read(line, answer.data(), answer.size());
        });
    close(line);
    client->Disconnect();
    Sockets::Finish(1);
}

} // namespace

BENCHMARK("net/message", "us") { Compare(benchmark, 100); }
BENCHMARK("net/megabyte", "ms") { Compare(benchmark, 1 << 20); }
