#pragma once

#include <cstddef>

// How often this program has asked for memory by `new` until now. Always 0 under the sanitizers, which have a `new` of their own.
size_t CountAllocations();
