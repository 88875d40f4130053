#pragma once

#include "builder/Asset.h"

namespace Builder {

// An asset as the cache keeps it between builds.
std::string Store(const Asset& asset);
Asset Restore(std::string_view bytes); // raises if a type is gone or the bytes are damaged

} // namespace Builder
