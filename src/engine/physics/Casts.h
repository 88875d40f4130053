#pragma once

#include "engine/physics/Physics.h"

class btCollisionObject;
struct btBroadphaseProxy;

namespace Engine {

// How rays, and spheres on their way, find colliders: see `Physics`. Returns the number of hits.
struct Casts {
    static int Find(const Ray& ray, float radius, std::span<RaycastHit> hits, const Query& query);
    // For a sphere of a figure on its way. Unlike others it is held by what it already touches, or is in by up to `slack`; then the
    // distance is the depth, below 0.
    static bool Find(const Collider& figure, const Ray& ray, float radius, float slack, float distance, RaycastHit& hit);
    static bool IsWanted(const btBroadphaseProxy& proxy, const Query& query);
    static bool Hit(const btCollisionObject& object, const Ray& ray, float distance, RaycastHit& hit);
};

} // namespace Engine
