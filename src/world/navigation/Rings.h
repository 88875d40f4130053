#pragma once

#include <algorithm>
#include <cstdint>

namespace Client {

// Places around a point, in rings of equal distance as counted along both axes, as far as they lie on a box.
struct Rings {
    struct Reach {
        int64_t near, far; // along an axis, to the box's nearest and farthest place
    };
    Reach x, y;

    int64_t First() const { return x.near + y.near; }
    int64_t Last() const { return x.far + y.far; }
    // Return how many of a ring's steps may lead along the x axis.
    int64_t FewestAlongX(int64_t ring) const { return std::max(x.near, ring - y.far); }
    int64_t MostAlongX(int64_t ring) const { return std::min(x.far, ring - y.near); }
};

} // namespace Client
