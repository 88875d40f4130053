#pragma once

#include "builder/textassets/ValueReader.h"

namespace Builder {

// Settings of particles have short forms besides that of a record: 5, [2, 5]; "#FF8000", ["#FF8000", "#FFFFFF"]. False if the type is no
// such setting, or if this one is written as a record.
bool ReadMinMax(const Authored& value, const ValueType& type, void* to);

} // namespace Builder
