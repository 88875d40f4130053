#pragma once

#include "engine/graphics/geometry/Mesh.h"

#include <cmath>
#include <cstdint>
#include <vector>

namespace Builder {

using namespace Engine;

// Triangles that stop light.
class Obstacles {
public:
    struct Triangle {
        Vector3 corner, a, b; // the other corners, relative to the first
    };

    static std::vector<Triangle> Of(const Matrix4x4& toWorld, const Mesh& mesh);
    explicit Obstacles(std::vector<Triangle> triangles);
    // Rays are stopped from either side. `reach` is in lengths of the ray's direction. Any thread may call these.
    bool Stop(const Ray& ray, float reach = INFINITY) const { return Find(ray, reach) != nullptr; }
    const Triangle* Find(const Ray& ray, float reach) const; // returns one that stops the ray, or null
    static bool Hits(const Ray& ray, const Triangle& triangle, float reach);

private:
    struct Node {
        Bounds box;
        uint32_t first, count; // triangles; 0: `first` is the first of two nodes
    };

    std::vector<Triangle> triangles;
    std::vector<Node> nodes;

    void Split(size_t node);
};

} // namespace Builder
