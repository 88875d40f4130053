#pragma once

#include <string>

namespace Engine {

// Shows a file, folder or address with the program that the system has for it. Nothing happens where it has none.
void OpenWithSystem(const std::string& pathOrAddress);

} // namespace Engine
