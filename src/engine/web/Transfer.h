#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Engine::Networking {

// What goes to a server.
struct Message {
    struct File {
        std::string field, name, contentType, bytes;
    };

    std::string method, url, body;
    std::vector<std::string> headers; // "Name: value"
    std::vector<File> files;          // with any the body is a form of them
    int timeout = 0;                  // seconds for all of it; 0: no limit
    int slowest = 1;                  // bytes a second; a line with less than that for `Transfer::patience` is dead
};

// One exchange with a server, begun by the constructor. It makes no callbacks: what arrives waits to be taken.
class Transfer {
public:
    explicit Transfer(Message message);
    ~Transfer(); // cuts it off if it is under way
    Transfer(const Transfer&) = delete;

    static inline int patience = 60; // seconds

    // Reads and writes for all transfers as much as is possible without waiting. Some of them may end.
    static void Proceed();
    static void WaitForData(float seconds); // at most; not at all if nothing is under way

    std::string received; // of the answer's body
    std::string error;    // of the connection, once it has ended

    // Its number in the order in which transfers have ended; 0 while under way.
    uint64_t GetEnd() const { return end; }
    int64_t GetStatus() const;
    const std::string& GetStatusLine() const { return statusLine; } // "HTTP/1.1 404 Not Found"
    std::string GetContentType() const;
    int64_t GetLength() const; // of the body as announced, else -1
    int64_t GetStart() const;  // where it begins in the whole, if only a range has been asked for; -1 if the answer doesn't say so

private:
    struct Handles;

    const Message message; // libcurl reads the body from it
    std::unique_ptr<Handles> handles;
    std::string statusLine;
    uint64_t end = 0;

    void SetOptions();
    void SetBody();
    void AddFiles();
    static size_t TakeHeader(const char* text, size_t, size_t size, Transfer* self);
    static size_t TakeBody(const char* bytes, size_t, size_t size, Transfer* self);
    static void NoteEnds();
};

} // namespace Engine::Networking
