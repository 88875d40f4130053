/*
 * Rays, planes and axis-aligned boxes as plain values. A box is stored as centre and half sizes;
 * work on its corners reads them through GetMin and GetMax and writes back through FromMinMax.
 * Tests and growth for a single point reuse the box versions by treating the point as a box with
 * zero extents. Directions are not normalized and corners are not put in order here, so callers
 * must pass them that way.
 */
#pragma once

#include "engine/object/maths/Vectors.h"

namespace Engine {

struct Ray {
    Vector3 origin, direction;

    // Distance counts in lengths of `direction`: with direction (0, 0, 2), distance 3 gives a
    // point 6 away from the origin.
    constexpr Vector3 GetPoint(float distance) const { return origin + direction * distance; }
    bool operator==(const Ray& other) const = default;
};

// The points where Dot(normal, point) + distance is 0. The normal has unit length and points to the positive side.
struct Plane {
    Vector3 normal;
    float distance = 0;

    // Takes the normal as it is, so it must already have unit length. Point (0, 5, 0) with normal
    // (0, 1, 0) gives distance -5, and DistanceTo((0, 7, 0)) is then 7 - 5 = 2.
    static constexpr Plane Through(const Vector3& point, const Vector3& normal) { return {normal, -Maths::Dot(normal, point)}; }
    constexpr float DistanceTo(const Vector3& point) const { return Maths::Dot(normal, point) + distance; }
    bool operator==(const Plane& other) const = default;
};

// A box along the axes.
struct Bounds {
    Vector3 center, extents; // extents are half sizes

    static constexpr Bounds FromSize(const Vector3& center, const Vector3& size) { return {center, size / 2}; }
    static constexpr Bounds FromMinMax(const Vector3& min, const Vector3& max) { return {(min + max) / 2, (max - min) / 2}; }

    constexpr Vector3 GetSize() const { return extents * 2; }
    constexpr void SetSize(const Vector3& size) { extents = size / 2; }
    constexpr Vector3 GetMin() const { return center - extents; }
    // Keeps the opposite corner, so centre and extents both change: from 0..4 on an axis, a min of
    // 2 gives centre 3 and extent 1.
    constexpr void SetMin(const Vector3& min) { *this = FromMinMax(min, GetMax()); }
    constexpr Vector3 GetMax() const { return center + extents; }
    constexpr void SetMax(const Vector3& max) { *this = FromMinMax(GetMin(), max); }

    constexpr bool Contains(const Vector3& point) const { return Intersects({point, {}}); }
    constexpr bool Intersects(const Bounds& other) const { // also when they only touch
        const Vector3 a = GetMin(), b = GetMax(), c = other.GetMin(), d = other.GetMax();
        return a.x <= d.x && b.x >= c.x && a.y <= d.y && b.y >= c.y && a.z <= d.z && b.z >= c.z;
    }
    constexpr void Encapsulate(const Vector3& point) { Encapsulate(Bounds{point, {}}); }
    // A default box is the point at the origin, not an empty set, so start from the first point or
    // the origin stays included.
    constexpr void Encapsulate(const Bounds& other) {
        *this = FromMinMax(Maths::Min(GetMin(), other.GetMin()), Maths::Max(GetMax(), other.GetMax()));
    }
    constexpr void Expand(float size) { Expand(Vector3{size, size, size}); } // by half of it on each side
    constexpr void Expand(const Vector3& size) { extents += size / 2; }
    bool operator==(const Bounds& other) const = default;
};

} // namespace Engine
