#pragma once

#include "builder/textassets/ValueReader.h"

namespace Builder {

// Reads settings of particles, which have short forms: 5, [2, 5]; "#FF8000", ["#FF8000", "#FFFFFF"]. Returns false if the type is no such
// setting, or if this value is written as a record.
bool ReadMinMax(const Authored& value, const ValueType& type, void* to);

} // namespace Builder
