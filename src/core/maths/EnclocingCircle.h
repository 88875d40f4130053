#pragma once

#include "engine/object/Object.h"
#include "engine/object/maths/Vectors.h"

#include <span>

namespace Client {

// The smallest circle around points, seen from above.
struct EnclocingCircle {
    struct Circle {
        Vector3 center;
        float radius;

        // Slightly larger than asked for, so that points on its edge are inside.
        Circle(const Vector3& center, float radius) : center(center), radius(radius + 0.1f) {}
    };

    // Tries all pairs and triples, so it is for a few dozen points. With fewer than two points the circle is as large as a float allows.
    static Circle GetEnclosingCircle(std::span<const Vector3> points);

    static Circle CalcCircle(const Vector3& a, const Vector3& b);                   // with the line between them as its diameter
    static Circle CalcCircle(const Vector3& a, const Vector3& b, const Vector3& c); // through all three, at the height of the first
    static Vector3 GetCircleCenter(float bx, float by, float cx, float cy);         // of the triangle (0, 0), b, c; as x and z
    static bool IsInside(const Circle& circle, const Vector3& point);
    static bool isValidCircle(const Circle& circle, std::span<const Vector3> points); // all inside
};

} // namespace Client
