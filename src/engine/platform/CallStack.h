#pragma once

#include <cstddef>
#include <span>
#include <string>

namespace Engine {

// Fills in the addresses of the calls that led here, the latest first, and returns their number. It stops at functions that were called by
// compiled scripts: their code lacks the data to go on, and trying it would end the program.
size_t ReadCallStack(std::span<void*> calls);
// The names of these calls, a line each, beginning with `caller`.
std::string DescribeCallStack(const void* caller);

} // namespace Engine
