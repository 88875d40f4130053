#pragma once

#include "engine/physics/Physics.h"

class btCollisionObject;
struct btBroadphaseProxy;

namespace Engine {

// How rays, and spheres on their way, find colliders: see `Physics`. Returns the number of hits.
struct Casts {
    static int Find(const Ray& ray, float radius, std::span<RaycastHit> hits, const Query& query, const Collider* except = nullptr);
    static bool IsWanted(const btBroadphaseProxy& proxy, const Query& query);
    static bool Hit(const btCollisionObject& object, const Ray& ray, float distance, RaycastHit& hit);
};

} // namespace Engine
