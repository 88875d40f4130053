/*
 * Reads a particle curve or gradient from a single value or from a list of two ends. ReadMinMax
 * returns false for objects and for other types, which it leaves untouched for the caller.
 */
#include "builder/textassets/MinMaxReader.h"

#include "engine/particles/MinMax.h"

namespace Builder {

static void ReadRange(const Authored& value, MinMaxCurve& to) {
    if (value->is_number()) {
        to = value->get<float>();
        return;
    }
    const std::vector<float> ends = ReadNumbers(value, 2, 2);
    // Without two numbers, the curve keeps what it had.
    if (ends.empty()) return;
    // For [1, 3], 3 is assigned as a single value, then constantMin becomes 1.
    to = ends[1];
    to.constantMin = ends[0];
    to.mode = MinMaxMode::TwoConstants;
}

static void ReadRange(const Authored& value, MinMaxGradient& to) {
    // A list of any other length, such as four numbers, goes to ReadColor as one colour.
    const bool isRange = value->is_array() && value->size() == 2;
    to = {.mode = isRange ? MinMaxMode::TwoConstants : MinMaxMode::Constant};
    to.colorMin = ReadColor(isRange ? value[0] : value).value_or(Color());
    to.colorMax = isRange ? ReadColor(value[1]).value_or(Color()) : to.colorMin;
}

bool ReadMinMax(const Authored& value, const ValueType& type, void* to) {
    if (value->is_object()) return false;
    if (&type == &ValueTypeOf<MinMaxCurve>())
        ReadRange(value, *static_cast<MinMaxCurve*>(to));
    else if (&type == &ValueTypeOf<MinMaxGradient>())
        ReadRange(value, *static_cast<MinMaxGradient*>(to));
    else
        return false;
    return true;
}

} // namespace Builder
