/*
 * Builds 4x4 matrices for placing and projecting, inverts them and takes them apart again. The
 * brace lists read column after column, so the fourth group of four holds the translation.
 * Rotations are made in TRS, and GetRotation and GetLossyScale recover their parts from the
 * columns it fills. Perspective is the one builder here whose last row isn't 0, 0, 0, 1, so its
 * results need MultiplyPoint with its division.
 */
#include "engine/object/maths/Matrix4x4.h"

namespace Engine {

// The columns are the axes as the unit quaternion turns them (q v q*), times their scale.
Matrix4x4 Matrix4x4::TRS(const Vector3& p, const Quaternion& q, const Vector3& s) {
    // Holds only for a unit quaternion. A quarter turn about z, q = (0, 0, 0.7071, 0.7071), gives
    // zz = 1 and wz = 1, so the first column is (0, 1, 0): x turns to y.
    const float x = q.x * 2, y = q.y * 2, z = q.z * 2;
    const float xx = q.x * x, yy = q.y * y, zz = q.z * z, xy = q.x * y, xz = q.x * z, yz = q.y * z, wx = q.w * x, wy = q.w * y,
                wz = q.w * z;
    return {{(1 - yy - zz) * s.x, (xy + wz) * s.x, (xz - wy) * s.x, 0, (xy - wz) * s.y, (1 - xx - zz) * s.y, (yz + wx) * s.y, 0,
             (xz + wy) * s.z, (yz - wx) * s.z, (1 - xx - yy) * s.z, 0, p.x, p.y, p.z, 1}};
}

Matrix4x4 Matrix4x4::Translate(const Vector3& way) { return {{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, way.x, way.y, way.z, 1}}; }

Matrix4x4 Matrix4x4::Rotate(const Quaternion& rotation) { return TRS(Vector3::zero, rotation, Vector3::one); }

Matrix4x4 Matrix4x4::Scale(const Vector3& scale) { return {{scale.x, 0, 0, 0, 0, scale.y, 0, 0, 0, 0, scale.z, 0, 0, 0, 0, 1}}; }

Matrix4x4 Matrix4x4::LookAt(const Vector3& from, const Vector3& to, const Vector3& up) {
    return TRS(from, Quaternion::LookRotation(to - from, up), Vector3::one);
}

// As OpenGL's clip space wants it, where w is the distance: near is -w there, far is w.
Matrix4x4 Matrix4x4::Perspective(float fieldOfView, float aspect, float near, float far) {
    // `depth` is negative when near < far. With near 1 and far 3 the two depth entries are -2 and
    // -3: z = -1 gives -1 with w 1, and z = -3 gives 3 with w 3, so -1 and 1 after the division.
    const float height = 1 / std::tan(fieldOfView * Maths::degreesToRadians / 2), depth = near - far;
    return {{height / aspect, 0, 0, 0, 0, height, 0, 0, 0, 0, (far + near) / depth, -1, 0, 0, 2 * far * near / depth, 0}};
}

Matrix4x4 Matrix4x4::Ortho(float left, float right, float bottom, float top, float near, float far) {
    // Each range is scaled to length 2 and then centred: left 0 and right 4 give x * 0.5 - 1.
    // Depth has the opposite sign because the view goes along -z, so z = -near lands on -1.
    const float width = right - left, height = top - bottom, depth = far - near;
    return {{2 / width, 0, 0, 0, 0, 2 / height, 0, 0, 0, 0, -2 / depth, 0, -(right + left) / width, -(top + bottom) / height,
             -(far + near) / depth, 1}};
}

// Works with the determinants of pairs of rows in the left and the right two columns; in double, as distant far planes cost many digits.
Matrix4x4 Matrix4x4::Inverse() const {
    // The determinant of rows a and b in this column and the next. The cast comes before the
    // product, so no digits are lost in float.
    const auto pair = [this](int column, int a, int b) {
        const Matrix4x4& m = *this;
        return double(m(a, column)) * m(b, column + 1) - double(m(b, column)) * m(a, column + 1);
    };
    // `l` is from columns 0 and 1, `r` from columns 2 and 3; the digits are the two rows.
    const double l01 = pair(0, 0, 1), l02 = pair(0, 0, 2), l03 = pair(0, 0, 3), l12 = pair(0, 1, 2), l13 = pair(0, 1, 3),
                 l23 = pair(0, 2, 3);
    const double r01 = pair(2, 0, 1), r02 = pair(2, 0, 2), r03 = pair(2, 0, 3), r12 = pair(2, 1, 2), r13 = pair(2, 1, 3),
                 r23 = pair(2, 2, 3);
    // Each left pair is multiplied by the right pair of the two other rows, so six products cover
    // the whole matrix.
    const double determinant = l01 * r23 - l02 * r13 + l03 * r12 + l12 * r03 - l13 * r02 + l23 * r01;
    // Only exactly 0 or a value that isn't finite is refused; there is no tolerance for nearly
    // singular matrices.
    if (determinant == 0 || !std::isfinite(determinant)) return zero;

    Matrix4x4 inverse;
    // Two rows of the result belong to each half: row `to` comes from the column beside it and the determinants of the other half.
    const auto fill = [&](int to, int from, double sign, double d01, double d02, double d03, double d12, double d13, double d23) {
        const double a = (*this)(0, from), b = (*this)(1, from), c = (*this)(2, from), d = (*this)(3, from), f = sign / determinant;
        inverse(to, 0) = static_cast<float>(f * (b * d23 - c * d13 + d * d12));
        inverse(to, 1) = static_cast<float>(-f * (a * d23 - c * d03 + d * d02));
        inverse(to, 2) = static_cast<float>(f * (a * d13 - b * d03 + d * d01));
        inverse(to, 3) = static_cast<float>(-f * (a * d12 - b * d02 + c * d01));
    };
    // The left columns use the right pairs and the reverse; the sign is -1 for rows 1 and 3. For
    // the identity, row 0 takes b = 1 from column 1 and r23 = 1, which puts 1 at (0, 0).
    fill(0, 1, 1, r01, r02, r03, r12, r13, r23);
    fill(1, 0, -1, r01, r02, r03, r12, r13, r23);
    fill(2, 3, 1, l01, l02, l03, l12, l13, l23);
    fill(3, 2, -1, l01, l02, l03, l12, l13, l23);
    return inverse;
}

Matrix4x4 Matrix4x4::Transpose() const {
    Matrix4x4 turned;
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column) turned(column, row) = (*this)(row, column);
    return turned;
}

// Uses the third column as forward and the second as up. The first isn't read, so a mirrored x
// axis doesn't show in the rotation.
Quaternion Matrix4x4::GetRotation() const {
    return Quaternion::LookRotation({values[8], values[9], values[10]}, {values[4], values[5], values[6]});
}

Vector3 Matrix4x4::GetLossyScale() const {
    // Turning the columns back puts each scaled axis on its own axis again, where that component
    // is the scale with its sign: an unturned x column (-2, 0, 0) gives -2. What shear adds in
    // other components is dropped.
    const Quaternion back = GetRotation().Inverse();
    return {(back * Vector3{values[0], values[1], values[2]}).x, (back * Vector3{values[4], values[5], values[6]}).y,
            (back * Vector3{values[8], values[9], values[10]}).z};
}

bool Matrix4x4::Mirrors() const {
    const float* m = values;
    // The sign of the upper 3x3 determinant decides: scale (-1, 1, 1) mirrors, while (-1, -1, 1)
    // is only a half turn. A flat matrix with determinant 0 doesn't count as mirrored.
    return m[0] * (m[5] * m[10] - m[6] * m[9]) + m[1] * (m[6] * m[8] - m[4] * m[10]) + m[2] * (m[4] * m[9] - m[5] * m[8]) < 0;
}

Vector3 Matrix4x4::MultiplyPoint(const Vector3& point) const {
    // The point must not lie where w is 0, which for a Perspective matrix is the plane z = 0
    // through the eye.
    const float w = values[3] * point.x + values[7] * point.y + values[11] * point.z + values[15];
    return MultiplyPoint3x4(point) / w;
}

bool Matrix4x4::operator==(const Matrix4x4& other) const {
    for (int column = 0; column < 4; ++column)
        if (GetColumn(column) != other.GetColumn(column)) return false;
    return true;
}

} // namespace Engine
