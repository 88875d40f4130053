/*
 * Defines vectors of two, three and four floats that pass length and normalizing on to shared
 * functions in Maths. Each type offers the same Sum and Each, so generic code can work on one
 * without knowing how many components it has.
 */
#pragma once

#include "engine/object/maths/Maths.h"

namespace Engine {

// Operators and everything that vectors share (`Dot`, `Lerp`, `Distance` ...) are in Maths.h.

struct Vector2 {
    float x = 0, y = 0;

    static const Vector2 zero, one, up, down, left, right;

    float Magnitude() const { return Maths::Magnitude(*this); }
    // Needs no square root, which is enough to compare lengths or test for zero.
    constexpr float SqrMagnitude() const { return Maths::Dot(*this, *this); }
    Vector2 Normalized() const { return Maths::Normalize(*this); }

    constexpr float Sum() const { return x + y; }
    // Calls the function once per component, with that component of every vector. A product over
    // {1, 2} and {3, 4} gives {3, 8}, and Sum of that is their dot product, 11.
    static constexpr Vector2 Each(auto function, const std::same_as<Vector2> auto&... v) { return {function(v.x...), function(v.y...)}; }
};

// Left-handed: x right, y up, z forward.
struct Vector3 {
    float x = 0, y = 0, z = 0;

    static const Vector3 zero, one, up, down, left, right, forward, back;

    float Magnitude() const { return Maths::Magnitude(*this); }
    constexpr float SqrMagnitude() const { return Maths::Dot(*this, *this); }
    Vector3 Normalized() const { return Maths::Normalize(*this); }

    constexpr float Sum() const { return x + y + z; }
    static constexpr Vector3 Each(auto function, const std::same_as<Vector3> auto&... v) {
        return {function(v.x...), function(v.y...), function(v.z...)};
    }
};

struct Vector4 {
    float x = 0, y = 0, z = 0, w = 0;

    static const Vector4 zero, one;

    float Magnitude() const { return Maths::Magnitude(*this); }
    constexpr float SqrMagnitude() const { return Maths::Dot(*this, *this); }
    Vector4 Normalized() const { return Maths::Normalize(*this); }

    constexpr float Sum() const { return x + y + z + w; }
    static constexpr Vector4 Each(auto function, const std::same_as<Vector4> auto&... v) {
        return {function(v.x...), function(v.y...), function(v.z...), function(v.w...)};
    }
};

// Defined after the types, since a struct can't hold a constexpr constant of itself while it is
// incomplete.
inline constexpr Vector2 Vector2::zero{0, 0}, Vector2::one{1, 1};
inline constexpr Vector2 Vector2::up{0, 1}, Vector2::down{0, -1}, Vector2::left{-1, 0}, Vector2::right{1, 0};
inline constexpr Vector3 Vector3::zero{0, 0, 0}, Vector3::one{1, 1, 1};
inline constexpr Vector3 Vector3::up{0, 1, 0}, Vector3::down{0, -1, 0}, Vector3::left{-1, 0, 0}, Vector3::right{1, 0, 0};
inline constexpr Vector3 Vector3::forward{0, 0, 1}, Vector3::back{0, 0, -1};
inline constexpr Vector4 Vector4::zero{0, 0, 0, 0}, Vector4::one{1, 1, 1, 1};

// Stands here because it reads the members of a complete Vector3. The order counts: right with up
// gives forward, up with right gives back. Parallel vectors give zero.
constexpr Vector3 Maths::Cross(const Vector3& a, const Vector3& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

} // namespace Engine
