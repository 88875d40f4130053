#pragma once

#include <cstddef>
#include <span>
#include <string>

namespace Engine {

// Where the calls are that led here, the latest first, and how many of them found room. It ends with what compiled scripts have called:
// their code does not say how to go on, and to try ends the program.
size_t ReadCallStack(std::span<void*> calls);
// The same by name, a line each, from the given place on.
std::string DescribeCallStack(const void* caller);

} // namespace Engine
