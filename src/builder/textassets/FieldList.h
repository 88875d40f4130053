#pragma once

#include "engine/object/Type.h"

namespace Builder {

// Lists what a component or data asset can have in a text file: all fields with their defaults, as written there, and their possible
// values.
//     { "Canvas": {
//       "renderMode": "ScreenSpaceOverlay",  // ScreenSpaceOverlay, ScreenSpaceCamera, WorldSpace
std::string ListFields(const Engine::Type& type);

// Returns the names of all types that can be used in text files, one a line.
std::string ListTypes();

} // namespace Builder
