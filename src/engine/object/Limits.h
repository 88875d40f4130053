#pragma once

#include "engine/object/text/Format.h"

#include <stdexcept>

namespace Engine {

// Returns the value, or raises an error that names it. For what scripts may set, but beyond these limits would keep a frame from ending or
// take all memory.
inline double InLimits(double least, double most, double value, const char* name) {
    if (value >= least && value <= most) return value;
    throw std::out_of_range(Format("{0} is {1} to {2}, not {3}", name, least, most, value));
}

} // namespace Engine
