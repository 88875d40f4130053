#pragma once

#include <span>
#include <string>
#include <string_view>

namespace Engine {

// For messages about a name that nobody knows: `. Did you mean "screen"?`, or nothing if none of the known names is like it.
std::string Suggest(std::string_view unknown, std::span<const std::string_view> known);

} // namespace Engine
