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

// Finds out what lies where. Surfaces are met only from their front sides, not from inside. Each query sees all colliders as they are now.
struct Physics {
    static inline Vector3 gravity = {0, -9.81f, 0};
    static inline bool queriesHitTriggers = true;

    static bool Raycast(const Ray& ray, RaycastHit& hit, const Query& query = {}); // the nearest
    // Finds one hit for each collider, the nearest first, and returns their number. Without room the farthest are left out.
    static int Raycast(const Ray& ray, std::span<RaycastHit> hits, const Query& query = {});
    static std::vector<RaycastHit> RaycastAll(const Ray& ray, const Query& query = {});
    // Leaves out what the sphere touches at its start.
    static bool SphereCast(const Ray& ray, float radius, RaycastHit& hit, const Query& query = {});
    static bool CheckBox(const Vector3& center, const Vector3& halfExtents, const Quaternion& rotation = Quaternion::identity,
                         const Query& query = {});
    // The closest point on the collider if it stood at this place. A point inside is returned as it is.
    static Vector3 ClosestPoint(const Vector3& point, const Collider& collider, const Vector3& position, const Quaternion& rotation);
    static void SyncTransforms();

    // Only the program itself calls these.
    static void ReadSettings();
    static void Step();             // simulates, then reports visitors
    static void ShowBetweenSteps(); // bodies that interpolate
};

} // namespace Engine
