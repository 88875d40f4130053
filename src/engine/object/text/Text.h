#pragma once

#include <cstddef>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

std::string_view Trim(std::string_view text); // without blanks, tabs and line ends around
std::string ToLower(std::string_view text);   // these two change ASCII letters only
std::string ToUpper(std::string_view text);
std::string Replace(std::string_view text, std::string_view what, std::string_view by); // everywhere
std::vector<std::string_view> Split(std::string_view text, char separator);             // "a,,b" has three parts
std::string Hex(std::span<const std::byte> bytes, bool capitals = false);
std::string FromHex(std::string_view digits); // the bytes; empty if anything else stands there

} // namespace Engine
