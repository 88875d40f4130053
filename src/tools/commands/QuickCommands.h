#pragma once

#include <functional>
#include <string>
#include <vector>

namespace Client {

struct GMItem {
    std::string btnName;
    std::vector<std::string> gmList;
    bool autoExecute = false; // at once, else the command line gets it
};

// Buttons with the commands that developers send most.
struct QuickCommands {
    enum Window { View = 1, Console = 2, Both = 3 };
    static void Draw(Window window, const std::function<void(const GMItem&)>& press);
};

} // namespace Client
