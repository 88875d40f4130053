#pragma once

#include "engine/object/text/Format.h"

#include <stdexcept>

namespace Client {

// Raises an error for other layers. They are in no mask, so nobody would see or touch the object.
inline int CheckLayer(int layer) {
    if (layer < 0 || layer > 31) throw std::invalid_argument(Engine::Format("layer: {0} is none of 0 to 31", layer));
    return layer;
}

} // namespace Client
