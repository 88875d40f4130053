#pragma once

#include <optional>
#include <string_view>

namespace Script {

// Where script files come from. Names have folders and may lack ".lua": "lib/startup.lua", "game/login".
class Reader {
public:
    virtual ~Reader() = default;
    virtual std::optional<std::string_view> Read(std::string_view name) = 0; // good until the next call; none: no such file
};

} // namespace Script
