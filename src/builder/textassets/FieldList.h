#pragma once

#include "engine/object/Type.h"

namespace Builder {

// What a component or data asset can say in a text file: all fields with their defaults, as they are written there, and what else they
// take.
//     { "Canvas": {
//       "renderMode": "ScreenSpaceOverlay",  // ScreenSpaceOverlay, ScreenSpaceCamera, WorldSpace
std::string ListFields(const Engine::Type& type);

// The names of all that can stand in text files, a line each.
std::string ListTypes();

} // namespace Builder
