#pragma once

#include <optional>
#include <string_view>

namespace Script {

// The source of script files. Names have folders and may lack ".lua": "lib/startup.lua", "game/login".
class Reader {
public:
    virtual ~Reader() = default;
    virtual std::optional<std::string_view> Read(std::string_view name) = 0; // valid until the next call; empty if there is no such file
};

} // namespace Script
