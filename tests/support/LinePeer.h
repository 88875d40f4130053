#pragma once

#include <span>
#include <string>
#include <string_view>

// The other end of a line, for tests: a plain TCP server on 127.0.0.1 that does just what it is told. Receiving waits for 2 seconds at
// most.
class LinePeer {
public:
    LinePeer();
    ~LinePeer();
    LinePeer(const LinePeer&) = delete;
    LinePeer& operator=(const LinePeer&) = delete;

    int Port() const { return port; }
    void Accept(); // the next connection takes the place of the last one
    void Send(std::string_view bytes);
    std::string Receive(size_t count); // fewer if the line ends before
    std::string ReceiveAll();          // to the end of the line
    void Cut();                        // ends it with a reset, as a broken network does
    void Close();                      // ends it in order

private:
    int listener = -1, connection = -1, port = 0;
};
