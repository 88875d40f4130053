#pragma once

#include <string>

namespace Client {

// Writes all messages of the log into a file of the data folder, "log_202501011200.txt". Script lines tell where they come from meanwhile.
struct LogRecording {
    static void Start(); // goes on with a file of the same minute
    static void Stop();
    static void Flush(); // once a frame

private:
    static std::string path; // empty: it does not run
};

} // namespace Client
