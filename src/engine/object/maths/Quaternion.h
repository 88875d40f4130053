#pragma once

#include "engine/object/maths/Vectors.h"

namespace Engine {

// A rotation; of unit length. `a * b` turns by b first, then by a. Blends and angles between two are in Maths.h.
struct Quaternion {
    float x = 0, y = 0, z = 0, w = 1;

    static const Quaternion identity;

    static Quaternion Euler(float x, float y, float z); // degrees; about z first, then x, then y
    static Quaternion Euler(const Vector3& degrees) { return Euler(degrees.x, degrees.y, degrees.z); }
    static Quaternion AngleAxis(float degrees, const Vector3& axis);
    static Quaternion LookRotation(const Vector3& forward, const Vector3& up = Vector3::up); // identity without a direction
    static Quaternion FromToRotation(const Vector3& from, const Vector3& to);                // the shortest arc

    Vector3 EulerAngles() const; // each from 0 to below 360
    Quaternion Normalized() const;
    constexpr Quaternion Inverse() const { return {-x, -y, -z, w}; }

    friend constexpr Quaternion operator*(const Quaternion& a, const Quaternion& b) {
        return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
                a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
    }
    friend constexpr Vector3 operator*(const Quaternion& q, const Vector3& v) {
        const Vector3 axis{q.x, q.y, q.z};
        const Vector3 twice = Maths::Cross(axis, v) * 2;
        return v + twice * q.w + Maths::Cross(axis, twice);
    }
    friend constexpr bool operator==(const Quaternion& a, const Quaternion& b) { // nearly the same values
        return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w > 0.999999f;
    }
};

inline constexpr Quaternion Quaternion::identity{0, 0, 0, 1};

} // namespace Engine
