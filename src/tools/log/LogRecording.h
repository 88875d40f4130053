#pragma once

#include <string>

namespace Client {

// Writes all messages of the log to a file in the data folder, "log_202501011200.txt". Script lines then say where they come from.
struct LogRecording {
    static void Start(); // appends to a file of the same minute
    static void Stop();
    static void Flush(); // once a frame, and as the client ends

private:
    static std::string path; // empty while it isn't running
};

} // namespace Client
