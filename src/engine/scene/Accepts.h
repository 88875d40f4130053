#pragma once

#include "engine/scene/Transform.h"

namespace Engine {

// Returns false. Logs only the first refusal of an object.
bool Refuse(const Transform& transform);

// Whether one can compute with a value that moves the object, by the sum of its squares. The setters of transforms refuse all others, such
// as a way divided by a distance of 0: what stands below, follows or is pushed by the object would be lost with it, often for good.
inline bool Accepts(const Transform& transform, float squares) { return std::isfinite(squares) || Refuse(transform); }

} // namespace Engine
