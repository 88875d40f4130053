#pragma once

#include "engine/object/maths/Bounds.h"

#include <cmath>
#include <cstdint>
#include <vector>

namespace Builder {

using namespace Engine;

// Triangles that stop light.
class Obstacles {
public:
    struct Triangle {
        Vector3 corner, a, b; // the other corners as seen from the first
    };

    explicit Obstacles(std::vector<Triangle> triangles);
    bool Stop(const Ray& ray, float reach = INFINITY) const; // from either side; in lengths of its direction. Any thread

private:
    struct Node {
        Bounds box;
        uint32_t first, count; // triangles; none: the first of two nodes
    };

    std::vector<Triangle> triangles;
    std::vector<Node> nodes;

    void Split(size_t node);
};

} // namespace Builder
