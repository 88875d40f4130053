#pragma once

#include <span>
#include <string>
#include <string_view>

// The other end of a line, for tests: a plain TCP server on this machine that does just what it is told. Receiving waits for a minute at
// most.
class LinePeer {
public:
    explicit LinePeer(const char* address = "127.0.0.1", int port = 0); // 0: any free one
    ~LinePeer();
    LinePeer(const LinePeer&) = delete;
    LinePeer& operator=(const LinePeer&) = delete;

    int Port() const { return port; }
    bool IsCalled() const; // a connection waits for `Accept`
    void Accept();         // the next connection takes the place of the last one
    void Send(std::string_view bytes);
    std::string Receive(size_t count); // fewer if the line ends before
    std::string ReceiveAll();          // to the end of the line
    void Cut();                        // ends it with a reset, as a broken network does
    void Close();                      // ends it in order
    void FallSilent();                 // nothing reaches it any more, and nobody hears that, as when a cable is pulled out

private:
    int listener = -1, connection = -1, port = 0;
};
