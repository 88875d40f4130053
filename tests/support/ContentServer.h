#pragma once

#include <chrono>
#include <condition_variable>
#include <filesystem>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace httplib {
class Server;
struct Request;
struct Response;
} // namespace httplib

namespace Engine {

// Hands out the files of a folder on 127.0.0.1, as players download them, and misbehaves on request. Paths are written as in the folder:
// "ui_login"; "" means every file. Any thread.
class ContentServer {
public:
    explicit ContentServer(std::filesystem::path folder, int port = 0); // 0: any free one
    ~ContentServer();

    std::string Url() const;
    void Fail(const std::string& path, int status, int times = 1);
    void Cut(const std::string& path, size_t afterBytes, int times = 1); // the client sees a broken transfer, after so many of this answer
    void Damage(const std::string& path, int times = 1);                 // one byte of the body is wrong
    void Intercept(const std::string& path, int times = 1);              // a network's login page answers in its place
    void Hang(const std::string& path, int times = 1);                   // the client waits for an answer until this server ends
    void IgnoreRange(const std::string& path, int times = 1);            // all of the file comes, whatever part was asked for
    void Throttle(size_t bytesPerSecond);                                // each transfer; 0: as fast as it goes
    std::vector<std::string> Requests() const;                           // with query, in order of arrival: "/ui_login?v=1"
    size_t SentBytes() const;                                            // of files
    int MostAtOnce() const;                                              // transfers at the same time

private:
    struct Fault {
        enum Kind { Fail, Cut, Damage, Intercept, Hang, IgnoreRange } kind;
        std::string path;
        size_t number; // status, or bytes
        int times;
    };

    const std::filesystem::path folder;
    int port;
    std::unique_ptr<httplib::Server> server;
    std::thread thread;

    mutable std::mutex lock;         // of what follows
    std::condition_variable changes; // of speed, or it stops
    std::vector<Fault> faults;
    std::vector<std::string> requests;
    size_t bytesPerSecond = 0, sentBytes = 0;
    int transfers = 0, mostTransfers = 0;
    bool isStopping = false;

    void Answer(const httplib::Request& request, httplib::Response& response);
    void Send(const std::string& path, std::string body, size_t start, httplib::Response& response);
    std::string AnswerQuery() const;
    void AddFault(Fault fault);
    bool TakeFault(Fault::Kind kind, const std::string& path, size_t& number);
    void Wait(size_t bytes);
};

} // namespace Engine
