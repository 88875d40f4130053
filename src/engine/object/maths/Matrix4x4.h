/*
 * A 4x4 float matrix that places, turns, scales and projects points. In a product the right matrix
 * acts first, so parent * child takes a point from the child's space through the parent's.
 * MultiplyVector applies just the upper 3x3 part, MultiplyPoint3x4 adds the translation, and
 * MultiplyPoint also divides by w.
 */
#pragma once

#include "engine/object/maths/Quaternion.h"

namespace Engine {

// Column vectors; stored column after column.
struct Matrix4x4 {
    // A new matrix is the identity, not zero.
    float values[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

    static const Matrix4x4 identity, zero;

    // Scales first, then turns, then moves: with scale 2, no turn and position (5, 0, 0), the
    // point (1, 0, 0) goes to (7, 0, 0).
    static Matrix4x4 TRS(const Vector3& position, const Quaternion& rotation, const Vector3& scale);
    static Matrix4x4 Translate(const Vector3& way);
    static Matrix4x4 Rotate(const Quaternion& rotation);
    static Matrix4x4 Scale(const Vector3& scale);
    static Matrix4x4 LookAt(const Vector3& from, const Vector3& to, const Vector3& up); // of an object there that looks at `to`
    // For the depth range -1 to 1 and a view along -z.
    static Matrix4x4 Perspective(float fieldOfView, float aspect, float near, float far); // vertical, degrees
    static Matrix4x4 Ortho(float left, float right, float bottom, float top, float near, float far);

    // Row and column must be 0 to 3. (1, 3) is values[13], the y of the position.
    constexpr float& operator()(int row, int column) { return values[row + 4 * column]; }
    constexpr float operator()(int row, int column) const { return values[row + 4 * column]; }
    Vector4 GetRow(int row) const { return {values[row], values[row + 4], values[row + 8], values[row + 12]}; }
    Vector4 GetColumn(int column) const;

    Matrix4x4 Inverse() const; // all 0 if there is none
    Matrix4x4 Transpose() const;
    Vector3 GetPosition() const { return {values[12], values[13], values[14]}; }
    Quaternion GetRotation() const;
    Vector3 GetLossyScale() const;
    bool Mirrors() const; // makes left hands right ones, so the winding of triangles turns

    Vector3 MultiplyPoint(const Vector3& point) const; // divides by w, as projections need it
    // Leaves out w, so it fits matrices whose last row is 0, 0, 0, 1, and not those from
    // Perspective.
    Vector3 MultiplyPoint3x4(const Vector3& p) const { return MultiplyVector(p) + GetPosition(); }
    Vector3 MultiplyVector(const Vector3& v) const {
        return {values[0] * v.x + values[4] * v.y + values[8] * v.z, values[1] * v.x + values[5] * v.y + values[9] * v.z,
                values[2] * v.x + values[6] * v.y + values[10] * v.z};
    }
    Matrix4x4 operator*(const Matrix4x4& other) const;
    Vector4 operator*(const Vector4& v) const { return GetColumn(0) * v.x + GetColumn(1) * v.y + GetColumn(2) * v.z + GetColumn(3) * v.w; }
    bool operator==(const Matrix4x4& other) const;
};

// The inner braces of `zero` give `values` an empty list, which fills it with 0; without them the
// default, the identity, applies.
inline constexpr Matrix4x4 Matrix4x4::identity{}, Matrix4x4::zero{{}};

inline Vector4 Matrix4x4::GetColumn(int column) const {
    const float* first = values + 4 * column;
    return {first[0], first[1], first[2], first[3]};
}

inline Matrix4x4 Matrix4x4::operator*(const Matrix4x4& other) const {
    using Column = float __attribute__((vector_size(16), aligned(4), may_alias));
    // Lets four floats be handled at once. `aligned(4)` is needed because `values` has only the
    // alignment of a float, and `may_alias` because the memory is declared as floats.
    const auto* columns = reinterpret_cast<const Column*>(values);
    Matrix4x4 product;
    // Each result column is the sum of the left columns, weighted by the four numbers in the same
    // column of `other`. The sums go to a separate matrix, so either operand can later be assigned
    // the result, as in a = a * b.
    for (int column = 0; column < 4; ++column) {
        const float* by = other.values + 4 * column;
        *reinterpret_cast<Column*>(product.values + 4 * column) =
            columns[0] * by[0] + columns[1] * by[1] + columns[2] * by[2] + columns[3] * by[3];
    }
    return product;
}

} // namespace Engine
