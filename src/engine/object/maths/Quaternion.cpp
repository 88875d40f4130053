#include "engine/object/maths/Matrix4x4.h"

namespace Engine {

namespace {

// Quaternions hold the sine and cosine of half the angle.
struct Half {
    float sin, cos;
    explicit Half(float degrees)
        : sin(std::sin(degrees * Maths::degreesToRadians / 2)), cos(std::cos(degrees * Maths::degreesToRadians / 2)) {}
};

Quaternion Mix(const Quaternion& a, float partA, const Quaternion& b, float partB) {
    return {a.x * partA + b.x * partB, a.y * partA + b.y * partB, a.z * partA + b.z * partB, a.w * partA + b.w * partB};
}

// The columns of a rotation matrix as a quaternion: the largest of its components is found first, so that no small one divides.
Quaternion FromAxes(const Vector3& right, const Vector3& up, const Vector3& forward) {
    const float trace = right.x + up.y + forward.z;
    Quaternion q;
    if (trace > 0)
        q = {up.z - forward.y, forward.x - right.z, right.y - up.x, trace + 1};
    else if (right.x >= up.y && right.x >= forward.z)
        q = {1 + right.x - up.y - forward.z, right.y + up.x, right.z + forward.x, up.z - forward.y};
    else if (up.y >= forward.z)
        q = {right.y + up.x, 1 + up.y - right.x - forward.z, up.z + forward.y, forward.x - right.z};
    else
        q = {right.z + forward.x, up.z + forward.y, 1 + forward.z - right.x - up.y, right.y - up.x};
    return q.Normalized();
}

} // namespace

Quaternion Quaternion::Euler(float x, float y, float z) {
    const Half hx(x), hy(y), hz(z);
    return Quaternion{0, hy.sin, 0, hy.cos} * Quaternion{hx.sin, 0, 0, hx.cos} * Quaternion{0, 0, hz.sin, hz.cos};
}

Quaternion Quaternion::AngleAxis(float degrees, const Vector3& axis) {
    const Half half(degrees);
    const Vector3 v = axis.Normalized() * half.sin;
    return v == Vector3::zero ? identity : Quaternion{v.x, v.y, v.z, half.cos};
}

Quaternion Quaternion::LookRotation(const Vector3& forward, const Vector3& up) {
    const Vector3 z = forward.Normalized();
    if (z.SqrMagnitude() == 0) return identity;
    const Vector3 x = Maths::Cross(up, z).Normalized();
    if (x.SqrMagnitude() == 0) return FromToRotation(Vector3::forward, z);
    return FromAxes(x, Maths::Cross(z, x), z);
}

Quaternion Quaternion::FromToRotation(const Vector3& from, const Vector3& to) {
    const Vector3 a = from.Normalized(), b = to.Normalized();
    const float cos = Maths::Dot(a, b);
    if (cos < -0.999999f) { // half a turn about any axis at right angles
        const Vector3 side = Maths::Cross(std::abs(a.x) < 0.9f ? Vector3::right : Vector3::up, a).Normalized();
        return {side.x, side.y, side.z, 0};
    }
    const Vector3 axis = Maths::Cross(a, b); // sin and 1 + cos of an angle are to each other as sin and cos of its half
    return Quaternion{axis.x, axis.y, axis.z, 1 + cos}.Normalized();
}

// From the entries of the rotation's matrix, which as a product of turns about y, x and z holds their sines and cosines.
Vector3 Quaternion::EulerAngles() const {
    const double length = std::sqrt(double(x) * x + double(y) * y + double(z) * z + double(w) * w);
    if (length == 0) return {};
    const double qx = x / length, qy = y / length, qz = z / length, qw = w / length;
    const double m02 = 2 * (qx * qz + qw * qy), m12 = 2 * (qy * qz - qw * qx), m22 = 1 - 2 * (qx * qx + qy * qy);
    const auto degrees = [](double sin, double cos) {
        const double angle = std::atan2(sin, cos) * (180 / 3.14159265358979323846);
        const auto turned = static_cast<float>(angle < 0 ? angle + 360 : angle);
        return turned < 360 ? turned : 0;
    };
    const double level = std::hypot(m02, m22);
    if (level < 1e-6) // straight up or down, where y and z turn about the same axis
        return {degrees(-m12, level), degrees(-2 * (qx * qz - qw * qy), 1 - 2 * (qy * qy + qz * qz)), 0};
    return {degrees(-m12, level), degrees(m02, m22), degrees(2 * (qx * qy + qw * qz), 1 - 2 * (qx * qx + qz * qz))};
}

Quaternion Quaternion::Normalized() const {
    const float length = std::sqrt(Maths::Dot(*this, *this));
    return length > 0 ? Quaternion{x / length, y / length, z / length, w / length} : identity;
}

float Maths::Dot(const Quaternion& a, const Quaternion& b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }

float Maths::Angle(const Quaternion& a, const Quaternion& b) {
    const float dot = std::abs(Dot(a, b));
    return dot > 0.999999f ? 0 : std::acos(dot) * 2 * radiansToDegrees;
}

Quaternion Maths::Lerp(const Quaternion& a, const Quaternion& b, float t) {
    const float part = Clamp01(t);
    return Mix(a, 1 - part, b, Dot(a, b) < 0 ? -part : part).Normalized();
}

// Follows the great circle of the unit sphere. Rotations that are almost equal are blended in a straight line.
Quaternion Maths::Slerp(const Quaternion& a, const Quaternion& b, float t) {
    const float dot = Dot(a, b), cos = std::abs(dot), part = Clamp01(t);
    if (cos > 0.9995f) return Lerp(a, b, t);
    const float angle = std::acos(cos), sin = std::sin(angle);
    const float partB = std::sin(part * angle) / sin;
    return Mix(a, std::sin((1 - part) * angle) / sin, b, dot < 0 ? -partB : partB);
}

} // namespace Engine
