/*
 * Does vector and rotation arithmetic on four independent values at once, one in each lane. The
 * four x lie together, then the four y and z, so a formula reads as it would for a single vector.
 * Lanes cannot branch apart: both sides of a choice are computed, and a mask picks one for each
 * lane. Turning a vector by a rotation needs one of unit length.
 */
#pragma once

#include "engine/object/maths/Quaternion.h"

namespace Client {

// Four numbers, vectors or rotations side by side, for the same work on thousands of them: about three times as fast as one by one. A
// comparison returns a mask for `?:`.
using Four = float __attribute__((vector_size(16), aligned(4), may_alias));

using FourMask = decltype(Four{} > Four{});

inline Four SquareRoot(const Four& v) { return Four{std::sqrt(v[0]), std::sqrt(v[1]), std::sqrt(v[2]), std::sqrt(v[3])}; }

struct FourVectors {
    Four x, y, z;

    FourVectors(const Four& x, const Four& y, const Four& z) : x(x), y(y), z(z) {}
    // Subtracting a zero vector spreads the number over the four lanes and, unlike adding one,
    // keeps a negative zero.
    FourVectors(const Vector3& v) : x(v.x - Four{}), y(v.y - Four{}), z(v.z - Four{}) {} // the same vector four times

    Four SqrMagnitude() const { return Dot(*this, *this); }

    friend Four Dot(const FourVectors& a, const FourVectors& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
    friend FourVectors Cross(const FourVectors& a, const FourVectors& b) {
        return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
    }
    friend FourVectors Choose(FourMask mask, const FourVectors& a, const FourVectors& b) {
        return {mask ? a.x : b.x, mask ? a.y : b.y, mask ? a.z : b.z};
    }
    friend FourVectors operator+(const FourVectors& a, const FourVectors& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend FourVectors operator-(const FourVectors& a, const FourVectors& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
    friend FourVectors operator*(const FourVectors& a, const Four& b) { return {a.x * b, a.y * b, a.z * b}; }
};

struct FourQuaternions {
    FourVectors axis; // x, y and z
    Four w;

    static FourQuaternions FromToRotation(const FourVectors& from, const FourVectors& to);
    friend FourQuaternions Choose(FourMask mask, const FourQuaternions& a, const FourQuaternions& b) {
        return {Choose(mask, a.axis, b.axis), mask ? a.w : b.w};
    }
    // Negating the axis reverses only a rotation of unit length.
    FourQuaternions Inverse() const { return {axis * (Four{} - 1), w}; }

    friend FourQuaternions operator*(const FourQuaternions& a, const FourQuaternions& b) {
        return {b.axis * a.w + a.axis * b.w + Cross(a.axis, b.axis), a.w * b.w - Dot(a.axis, b.axis)};
    }
    friend FourVectors operator*(const FourQuaternions& q, const FourVectors& v) {
        const FourVectors twice = Cross(q.axis, v) * (Four{} + 2);
        return v + twice * q.w + Cross(q.axis, twice);
    }
};

// Works as that of `Quaternion`.
inline FourQuaternions FourQuaternions::FromToRotation(const FourVectors& from, const FourVectors& to) {
    // Together with the cross product this is the rotation before scaling. From (1, 0, 0) to (0,
    // 1, 0), w is 1 and the cross product (0, 0, 1); divided by the length 1.414, both give 0.707,
    // a quarter turn about z.
    const Four lengths = SquareRoot(from.SqrMagnitude() * to.SqrMagnitude()), w = lengths + Dot(from, to);
    const FourMask isHalfTurn = w < lengths * 1e-6f; // about any axis at right angles
    // The cross product with `right` vanishes for a vector along x, so `up` replaces it there: (1,
    // 0, 0) fails 1 < 0.8.
    const FourVectors side = Choose(from.x * from.x < from.SqrMagnitude() * 0.8f, Cross(Vector3::right, from), Cross(Vector3::up, from));
    const FourVectors axis = Choose(isHalfTurn, side, Cross(from, to));
    const Four length = SquareRoot(axis.SqrMagnitude() + w * w);
    // A zero vector gives length 0, and its lane becomes the rotation that changes nothing.
    return {axis * (length > 0 ? 1 / length : length), length > 0 ? w / length : Four{} + 1};
}

} // namespace Client
