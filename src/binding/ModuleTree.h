#pragma once

#include <span>
#include <string>
#include <string_view>

namespace Client {

// The places where scripts find types. Names are separated by blanks. `name=Full.Name` names the type; otherwise its path does.
struct ModuleTree {
    struct Row {
        std::string_view module, classes, delegates;
    };

    static std::span<const Row> Rows();  // in the order in which modules are opened
    static std::string_view OnRequire(); // classes of the module `Engine` that only appear when a script requires them

    // Calls `take` with each name of a list and the full name of its type.
    static void Each(std::string_view module, std::string_view list, auto&& take) {
        while (!list.empty()) {
            const std::string_view item = list.substr(0, list.find(' '));
            list.remove_prefix(item.size() + (item.size() < list.size()));
            const size_t equals = item.find('=');
            const std::string_view name = item.substr(0, equals);
            if (equals != std::string_view::npos)
                take(name, std::string(item.substr(equals + 1)));
            else
                take(name, module.empty() ? std::string(name) : std::string(module) + "." + std::string(name));
        }
    }
};

} // namespace Client
