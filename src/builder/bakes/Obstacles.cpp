/*
 * Finds out whether a triangle stops a ray, using a tree of boxes. Of brings a mesh into world
 * space, and the constructor sorts all triangles into the tree, which nothing changes afterwards.
 * Find then skips each branch whose box the ray misses and returns the first hit it comes across,
 * which need not be the nearest.
 */
#include "builder/bakes/Obstacles.h"

#include <algorithm>
#include <cmath>

namespace Builder {

namespace {

Vector3 MiddleOf(const Obstacles::Triangle& triangle) { return triangle.corner + (triangle.a + triangle.b) / 3; }

bool Hits(const Ray& ray, const Bounds& box, float reach) {
    const Vector3 to = box.center - ray.origin;
    float near = 0, far = reach;
    for (float Vector3::*axis : {&Vector3::x, &Vector3::y, &Vector3::z}) {
        // A tiny speed instead of 0 avoids dividing by zero: the span becomes huge if the ray runs
        // between the two sides, and lies far out of reach otherwise.
        const float speed = ray.direction.*axis == 0 ? 1e-20f : ray.direction.*axis;
        // With the centre 10 away, extents 2 and speed 4, the ray is between the sides from 2 to
        // 3.
        const float middle = to.*axis / speed, half = std::abs(box.extents.*axis / speed);
        near = std::max(near, middle - half), far = std::min(far, middle + half);
    }
    return near <= far;
}

} // namespace

bool Obstacles::Hits(const Ray& ray, const Triangle& triangle, float reach) {
    const Vector3 across = Maths::Cross(ray.direction, triangle.b), to = ray.origin - triangle.corner;
    // Its sign tells the side the ray comes from. Dividing by it below makes both sides count
    // alike.
    const float size = Maths::Dot(triangle.a, across);
    if (size == 0) return false; // the ray runs along the surface
    const float a = Maths::Dot(to, across) / size;
    const Vector3 around = Maths::Cross(to, triangle.a);
    const float b = Maths::Dot(ray.direction, around) / size;
    const float way = Maths::Dot(triangle.b, around) / size;
    return a >= 0 && b >= 0 && a + b <= 1 && way > 0 && way < reach;
}

std::vector<Obstacles::Triangle> Obstacles::Of(const Matrix4x4& toWorld, const Mesh& mesh) {
    std::vector<Vector3> positions = mesh.GetVertices();
    for (Vector3& position : positions) position = toWorld.MultiplyPoint3x4(position);
    const std::vector<int> corners = mesh.GetTriangles();
    std::vector<Triangle> triangles;
    for (size_t i = 0; i + 2 < corners.size(); i += 3) {
        const auto at = [&](size_t corner) { return positions[static_cast<size_t>(corners[i + corner])]; };
        triangles.push_back({at(0), at(1) - at(0), at(2) - at(0)});
    }
    return triangles;
}

Obstacles::Obstacles(std::vector<Triangle> given) : triangles(std::move(given)) {
    nodes.reserve(triangles.size() + 2);
    nodes.push_back({{}, 0, static_cast<uint32_t>(triangles.size())});
    Split(0);
}

void Obstacles::Split(size_t node) {
    const auto [unused, first, count] = nodes[node];
    if (count == 0) return;
    const auto begin = triangles.begin() + first, end = begin + count;
    // Starts at a point of the first triangle, as an empty box would draw in the origin.
    Bounds box = {begin->corner, {}}, middles = {MiddleOf(*begin), {}};
    for (auto triangle = begin; triangle != end; ++triangle) {
        for (const Vector3& way : {Vector3::zero, triangle->a, triangle->b}) box.Encapsulate(triangle->corner + way);
        middles.Encapsulate(MiddleOf(*triangle));
    }
    nodes[node].box = box;
    if (count <= 4) return;

    const Vector3 size = middles.extents;
    float Vector3::*const longest = size.x >= size.y && size.x >= size.z ? &Vector3::x : size.y >= size.z ? &Vector3::y : &Vector3::z;
    // Moves triangles only within this node's range, so ranges of other nodes stay valid. Halving
    // by count ends even if all middles coincide.
    std::nth_element(begin, begin + count / 2, end,
                     [=](const Triangle& a, const Triangle& b) { return MiddleOf(a).*longest < MiddleOf(b).*longest; });
    const size_t below = nodes.size();
    nodes.push_back({{}, first, count / 2});
    nodes.push_back({{}, first + count / 2, count - count / 2});
    // From here on `first` is a node, not a triangle. Both children are added before either is
    // split, so they stay next to each other.
    nodes[node].first = static_cast<uint32_t>(below), nodes[node].count = 0;
    Split(below), Split(below + 1);
}

const Obstacles::Triangle* Obstacles::Find(const Ray& ray, float reach) const {
    // Without triangles the root has count 0 and would pass for a parent of nodes.
    if (triangles.empty()) return nullptr;
    // Each level leaves at most one more node waiting, and halving a 32-bit count takes about 30
    // levels.
    uint32_t waiting[64] = {0};
    for (int count = 1; count > 0;) {
        const Node& node = nodes[waiting[--count]];
        if (!Builder::Hits(ray, node.box, reach)) continue;
        if (node.count == 0) waiting[count++] = node.first, waiting[count++] = node.first + 1;
        for (uint32_t i = 0; i < node.count; ++i)
            if (Hits(ray, triangles[node.first + i], reach)) return &triangles[node.first + i];
    }
    return nullptr;
}

} // namespace Builder
