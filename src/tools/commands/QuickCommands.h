#pragma once

#include <string>
#include <vector>

namespace Client {

struct GMItem {
    std::string btnName;
    std::vector<std::string> gmList;
    bool autoExecute = false; // otherwise it is only put into the command line

    void Press(std::string& line) const;
};

// Buttons for the commands that developers use most.
struct QuickCommands {
    enum Window { View = 1, Console = 2, Both = 3 };
    static void Draw(Window window, std::string& line);
};

} // namespace Client
