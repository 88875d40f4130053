/*
 * Times messages that travel to an echo server on the loopback address and back, once through
 * NetClient and once through a plain blocking socket. Echo runs the server on two threads that
 * accept one connection each, so Lines has to open exactly two: the client's and the plain one.
 * The client's answers arrive only while Lines::Step runs and are counted in a static that the
 * benchmarks poll, whereas the plain socket blocks until its answer is complete. Both connections
 * must be closed before Echo is destroyed, because its destructor waits for both threads.
 */
#include "net/NetClient.h"
#include "Benchmark.h"
#include "engine/scene/FrameTasks.h"

#include <ctime>
#include <netinet/in.h>
#include <stdexcept>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

using namespace SrpEngine::Modules;
using namespace Engine;

namespace {

// Loops because recv may return fewer bytes than asked for. A closed or failed line gives false,
// while a count of 0 gives true without touching the socket.
bool Read(int line, char* into, size_t count) {
    for (ssize_t got; count > 0; into += got, count -= static_cast<size_t>(got))
        if ((got = recv(line, into, count, 0)) <= 0) return false;
    return true;
}

// Sends every frame back.
class Echo {
public:
    // The port in the address stays 0, so the system picks a free one, and getsockname reads it
    // back. The threads start after listen, and a connect that comes before their accept waits in
    // the queue.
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
    // Each thread ends only when its peer closes the line, so join would block forever on a
    // connection that is still open.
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
            // The first 4 bytes stay at the front of the buffer, so that header and payload go
            // back in one send. A payload of 0 bytes returns the header alone.
            const size_t size = NetFrame::PayloadSize(std::as_bytes(std::span(frame)));
            frame.resize(4 + size);
            if (!Read(line, frame.data() + 4, size) || send(line, frame.data(), frame.size(), 0) <= 0) break;
        }
        close(line);
    }
};

// The client and a blocking socket, each with a line to the same server.
struct Lines {
    // Declared first and so destroyed last, after the destructor's body has closed both lines that
    // its threads serve.
    Echo echo;
    const Ref<NetClient> client = New<NetClient>();
    const int plain = socket(AF_INET, SOCK_STREAM, 0);
    std::vector<std::byte> payload, frame;
    std::vector<char> answer;
    // Static, so that the delegate can count without capturing anything. Each new Lines sets it
    // back to 0.
    static inline int answers;

    explicit Lines(size_t size) : payload(size) {
        answers = 0;
        client->ReceiveEvent += NetClient::ReceiveDelegate([](std::string_view, int) { ++answers; });
        client->Connect("127.0.0.1", echo.port, {});
        while (!client->IsConnected()) Step();
        client->StartReceive();

        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(static_cast<uint16_t>(echo.port));
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        if (connect(plain, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0) throw std::runtime_error("no line");
        // The plain side sends the same framed bytes each time. The answer has exactly their size,
        // since the server returns the frame unchanged.
        NetFrame::Append(frame, payload);
        answer.resize(frame.size());
    }
    ~Lines() {
        close(plain);
        client->Disconnect();
        Sockets::Finish(1);
    }
    static void Step() { MainThread().Step(), Sockets::Step(), NetClient::StepAll(), SRPScheduler::Instance().Step(); }
    // Even a megabyte cannot lock both ends in send, as Echo reads a whole frame before it returns
    // any of it.
    void SendPlain() { send(plain, frame.data(), frame.size(), 0); }
    void ReadPlain() { Read(plain, answer.data(), answer.size()); }
};

// One message there and back at a time, the client's frames stepped without waiting.
void Compare(Benchmark& benchmark, size_t size) {
    Lines lines(size);
    benchmark.Compare(
        [&] {
            // Taken before the message leaves, so that the loop below notices the answer however
            // soon it comes.
            const int before = Lines::answers;
            lines.client->SendMsg(lines.payload);
            while (Lines::answers == before) Lines::Step();
        },
        [&] { lines.SendPlain(), lines.ReadPlain(); });
}

// Processor time of the calling thread alone: sleeping, blocking in recv and the work of Echo's
// threads add nothing to it.
double ThreadSeconds() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

} // namespace

BENCHMARK("net/message", "us") { Compare(benchmark, 100); }
BENCHMARK("net/megabyte", "ms") { Compare(benchmark, 1 << 20); }

// What a message there and back costs the main thread, with 10 in each frame. The frames' waiting does not count.
BENCHMARK("net/main-thread", "us") {
    Lines lines(100);
    constexpr int frames = 1000, messages = 10;
    double start = ThreadSeconds();
    // Messages leave in the first 1,000 frames only; further frames just step until all 10,000
    // answers are in.
    for (int frame = 0; Lines::answers < frames * messages; ++frame) {
        for (int i = 0; i < messages && frame < frames; ++i) lines.client->SendMsg(lines.payload);
        Lines::Step();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    const double ours = ThreadSeconds() - start;
    start = ThreadSeconds();
    for (int i = 0; i < frames * messages; ++i) lines.SendPlain(), lines.ReadPlain();
    // Seconds become microseconds for each message: 0.05 s over 10,000 messages is reported as 5.
    benchmark.Report(ours * 1e6 / (frames * messages), (ThreadSeconds() - start) * 1e6 / (frames * messages));
}
