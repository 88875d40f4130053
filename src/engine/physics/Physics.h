#pragma once

#include "engine/object/Values.h"

#include <limits>
#include <span>

namespace Engine {

class Collider;

struct RaycastHit {
    Collider* collider = nullptr;
    Vector3 point, normal; // the normal leads from the surface to the ray or, for spheres, to their middle
    float distance = 0;    // of a sphere, how far its middle went
};

enum class QueryTriggerInteraction { UseGlobal = 0, Ignore = 1, Collide = 2 }; // the first: as `Physics::queriesHitTriggers` says
ENGINE_ENUM(QueryTriggerInteraction, UseGlobal, Ignore, Collide)

struct Query {
    float distance = std::numeric_limits<float>::infinity();
    int mask = -1; // of layers
    QueryTriggerInteraction triggers = QueryTriggerInteraction::UseGlobal;
};

// What lies where. Surfaces are met from their front sides only, and not from inside. Each query sees all colliders as they are now.
struct Physics {
    static inline Vector3 gravity = {0, -9.81f, 0};
    static inline bool queriesHitTriggers = true;

    static bool Raycast(const Ray& ray, RaycastHit& hit, const Query& query = {}); // the nearest
    // One a collider, the nearest first; the farthest are left out if there is no room. Gives their number.
    static int Raycast(const Ray& ray, std::span<RaycastHit> hits, const Query& query = {});
    static std::vector<RaycastHit> RaycastAll(const Ray& ray, const Query& query = {});
    // Leaves out what the sphere touches at its start.
    static bool SphereCast(const Ray& ray, float radius, RaycastHit& hit, const Query& query = {});
    static bool CheckBox(const Vector3& center, const Vector3& halfExtents, const Quaternion& rotation = Quaternion::identity,
                         const Query& query = {});
    // As if the collider were there. A point inside stays.
    static Vector3 ClosestPoint(const Vector3& point, const Collider& collider, const Vector3& position, const Quaternion& rotation);
    static void SyncTransforms();

    // For the program alone.
    static void ReadSettings();
    static void Step();             // simulates, then tells of visitors
    static void ShowBetweenSteps(); // bodies that interpolate
};

} // namespace Engine
