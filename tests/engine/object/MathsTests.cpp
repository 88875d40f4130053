/*
 * Pins down numbers, vectors, rotations, matrices, shapes, curves, gradients, random numbers and
 * layers to exact results, above all at their edges. Most tests compare with values worked out by
 * hand; others go there and back, as from angles to a rotation and to angles again. Vectors and
 * quaternions compare as equal when they are merely close, so EXPECT_EQ on them is a test with a
 * tolerance, and ExpectNear is there where another one is needed. Random seeds and layer names are
 * shared by the whole program.
 */
#include "engine/object/maths/AnimationCurve.h"
#include "engine/object/maths/Bounds.h"
#include "engine/object/maths/Gradient.h"
#include "engine/object/maths/LayerMask.h"
#include "engine/object/maths/Matrix4x4.h"
#include "engine/object/maths/Random.h"
#include "engine/object/maths/Rect.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace Engine {

// GoogleTest finds this through the type of its argument, so it has to stand in the same namespace
// as Vector3.
void PrintTo(const Vector3& v, std::ostream* out) { *out << v.x << " " << v.y << " " << v.z; }

} // namespace Engine

namespace {

constexpr double infinity = std::numeric_limits<double>::infinity();
constexpr double nan = std::numeric_limits<double>::quiet_NaN();
constexpr int lowest = std::numeric_limits<int>::min(), highest = std::numeric_limits<int>::max();

void ExpectNear(const Vector3& a, const Vector3& b, float tolerance) {
    EXPECT_LT(Maths::Distance(a, b), tolerance) << testing::PrintToString(a) << ", not " << testing::PrintToString(b);
}

TEST(Maths, RoundsAndConvertsOddNumbersByTheRules) {
    // Halves round to the even neighbour: 0.5 to 0, but 1.5 and 2.5 both to 2. Finite numbers
    // beyond an int stop at its ends, while either infinity gives the lowest int and NaN gives 0.
    const struct {
        double value;
        int truncated, rounded;
        uint32_t withoutSign;
    } table[] = {
        {0.5, 0, 0, 0},
        {1.5, 1, 2, 1},
        {2.5, 2, 2, 2},
        {-2.5, -2, -2, 4294967294u},
        {-0.9, 0, -1, 0},
        {2147483647.5, highest, highest, 2147483647u},
        {4e9, highest, highest, 4000000000u},
        {1e300, highest, highest, 4294967295u},
        {-1e300, lowest, lowest, 2147483648u},
        {infinity, lowest, lowest, 4294967295u},
        {-infinity, lowest, lowest, 2147483648u},
        {nan, 0, 0, 0},
    };
    for (const auto& row : table) {
        EXPECT_EQ(Maths::ToInt(row.value), row.truncated) << row.value;
        EXPECT_EQ(Maths::RoundToInt(row.value), row.rounded) << row.value;
        // Negative numbers are cut and then wrap: -2.5 becomes -2, which is 4294967296 - 2. -1e300
        // first stops at the lowest int, whose bits read as 2147483648.
        EXPECT_EQ(Maths::ToUInt(row.value), row.withoutSign) << row.value;
    }
    // Here halves go away from zero, unlike RoundToInt, which gives -2.
    EXPECT_EQ(Maths::RoundAway(-2.5), -3);
    // An int64_t ends at about 9.22e18.
    EXPECT_EQ(Maths::Saturate<int64_t>(1e19), std::numeric_limits<int64_t>::max());
    // 0.5 * 255 = 127.5 rounds up to 128; the others are clamped to 0 and 255, and NaN becomes 0.
    EXPECT_EQ(Color32(Color{0.5f, 2, -1, static_cast<float>(nan)}), (Color32{128, 255, 0, 0}));
}

TEST(Maths, NearlyEqualIsEqual) {
    // Floats of this size lie 0.0625 apart, so these two are neighbours. The tolerance grows with
    // the numbers, but near zero a tiny fixed one remains, as the last two lines show.
    EXPECT_TRUE(Maths::Approximately(1000000, 1000000.06f));
    EXPECT_FALSE(Maths::Approximately(1, 1.00001f));
    EXPECT_TRUE(Maths::Approximately(0, 1e-45f));
    EXPECT_FALSE(Maths::Approximately(0, 1e-40f));
    EXPECT_EQ((Vector3{1, 2, 3}), (Vector3{1.000009f, 2, 3}));
    EXPECT_NE((Vector3{1, 2, 3}), (Vector3{1.00001f, 2, 3}));
    // A tenth of a degree still counts as the same rotation, three tenths don't.
    EXPECT_EQ(Quaternion::Euler(0, 10, 0), Quaternion::Euler(0, 10.1f, 0));
    EXPECT_NE(Quaternion::Euler(0, 10, 0), Quaternion::Euler(0, 10.3f, 0));
}

TEST(Maths, VectorsKeepTheirRulesWithoutLength) {
    // Up to a length of 1e-5 a vector has no direction and becomes zero instead of being blown up.
    EXPECT_EQ(Maths::Normalize(Vector3{1e-5f, 0, 0}).x, 0);
    EXPECT_EQ(Maths::Normalize(Vector3{2e-5f, 0, 0}).x, 1);
    EXPECT_EQ(Maths::Angle(Vector3::zero, Vector3::up), 0);
    EXPECT_FLOAT_EQ(Maths::Angle(Vector3::left, Vector3::right * 3), 180);
    // The target is 5 away, so a step of 10 stops there, and one of 2.5 gets half the way.
    EXPECT_EQ(Maths::MoveTowards(Vector2{0, 0}, Vector2{3, 4}, 10), (Vector2{3, 4}));
    EXPECT_EQ(Maths::MoveTowards(Vector2{0, 0}, Vector2{3, 4}, 2.5f), (Vector2{1.5f, 2}));
    EXPECT_EQ(Maths::ClampMagnitude(Vector2{3, 4}, 1), (Vector2{0.6f, 0.8f}));
    // The length of the axis makes no difference, and an axis of zero gives zero rather than a
    // division by it.
    EXPECT_EQ(Maths::Project(Vector3{1, 2, 3}, Vector3::up * 5), (Vector3{0, 2, 0}));
    EXPECT_EQ(Maths::Project(Vector3{1, 2, 3}, Vector3::zero), Vector3::zero);
    EXPECT_EQ(Maths::Cross(Vector3::right, Vector3::up), Vector3::forward);
    EXPECT_EQ(Maths::Lerp(Color::black, Color::white, 7), Color::white);
}

TEST(Quaternion, TurnsLeftHandedAboutZThenXThenY) {
    EXPECT_EQ(Quaternion::Euler(0, 90, 0) * Vector3::forward, Vector3::right);
    EXPECT_EQ(Quaternion::Euler(90, 0, 0) * Vector3::forward, Vector3::down);
    // The turn about z comes first and takes right to up; what is left is the turn about x, then
    // the one about y.
    EXPECT_EQ(Quaternion::Euler(90, 90, 90) * Vector3::right, Quaternion::Euler(0, 90, 0) * (Quaternion::Euler(90, 0, 0) * Vector3::up));
    EXPECT_EQ(Quaternion::AngleAxis(90, Vector3::up * 4), Quaternion::Euler(0, 90, 0));
    EXPECT_EQ(Quaternion::AngleAxis(90, Vector3::zero), Quaternion::identity);
}

// Every pose on a grid of 15 degrees reads back as the same rotation with the same x, and looks where it looked.
TEST(Quaternion, GivesItsAnglesBack) {
    for (int x = -90; x <= 90; x += 15)
        for (int y = 0; y < 360; y += 15)
            for (int z = 0; z < 360; z += 15) {
                const Quaternion q = Quaternion::Euler(x, y, z);
                const Vector3 angles = q.EulerAngles();
                // Looking straight up or down, y and z turn about the same line. The whole turn is
                // then given as y, so the angles can't be compared one by one, only where they
                // look.
                const bool isUpright = std::abs(x) == 90;
                if (isUpright)
                    EXPECT_EQ(angles.z, 0);
                else {
                    // The remainder compares on the circle: -15 reads back as 345, and their
                    // difference of 360 counts as 0.
                    EXPECT_LT(std::abs(std::remainder(angles.x - x, 360)), 1e-4) << x << " " << y << " " << z;
                    EXPECT_LT(std::abs(std::remainder(angles.y - y, 360)), 1e-4) << x << " " << y << " " << z;
                    EXPECT_LT(std::abs(std::remainder(angles.z - z, 360)), 1e-4) << x << " " << y << " " << z;
                }
                EXPECT_TRUE(angles.x >= 0 && angles.x < 360 && angles.y >= 0 && angles.y < 360 && angles.z >= 0 && angles.z < 360);
                ExpectNear(Quaternion::Euler(angles) * Vector3::forward, q * Vector3::forward, 1e-3f);
                ExpectNear(Quaternion::Euler(angles) * Vector3::up, q * Vector3::up, 1e-3f);
                // Forward and up alone have to be enough to build the same rotation again.
                ExpectNear(Quaternion::LookRotation(q * Vector3::forward, q * Vector3::up) * Vector3::right, q * Vector3::right, 1e-5f);
                ExpectNear(Matrix4x4::Rotate(q).GetRotation() * Vector3::right, q * Vector3::right, 1e-5f);
            }
}

TEST(Quaternion, LooksAndTurnsTheShortWay) {
    EXPECT_EQ(Quaternion::LookRotation(Vector3::zero), Quaternion::identity);
    EXPECT_EQ(Quaternion::LookRotation(Vector3::up) * Vector3::forward, Vector3::up);
    // Includes opposite directions, for which the axis to turn about isn't determined and one has
    // to be picked.
    for (const Vector3& from : {Vector3::right, Vector3{0.3f, -2, 1}, Vector3::up})
        for (const Vector3& to : {-from, from, Vector3::back, Vector3{5, 1, 1}})
            ExpectNear(Quaternion::FromToRotation(from, to) * from.Normalized(), to.Normalized(), 1e-5f);

    // From 350 to 30 the short way is 40 degrees and passes 0: a quarter of it ends at 0, half at
    // 10, and 2 is clamped to the end at 30.
    const Quaternion a = Quaternion::Euler(0, 350, 0), b = Quaternion::Euler(0, 30, 0);
    EXPECT_NEAR(Maths::Angle(a, b), 40, 1e-3);
    EXPECT_NEAR(Maths::Slerp(a, b, 0.25f).EulerAngles().y, 0, 1e-3);
    EXPECT_NEAR(Maths::Lerp(a, b, 0.5f).EulerAngles().y, 10, 1e-3);
    EXPECT_NEAR(Maths::Slerp(a, b, 2).EulerAngles().y, 30, 1e-3);
}

TEST(Matrix4x4, UndoesItselfOrGivesZero) {
    // One scale is negative, so the pose also mirrors.
    const auto pose = Matrix4x4::TRS({1, -20, 300}, Quaternion::Euler(20, 130, -70), {2, -0.5f, 3});
    const auto projection = Matrix4x4::Perspective(60, 1.5f, 0.3f, 1000);
    for (const Matrix4x4& matrix : {pose, projection * pose, Matrix4x4::Ortho(-3, 4, -1, 2, 0.1f, 50)}) {
        // The tolerance is wide because one of the matrices squeezes depths from 0.3 to 1000 into
        // the range from -1 to 1.
        ExpectNear(matrix.Inverse().MultiplyPoint(matrix.MultiplyPoint({3, 4, -5})), {3, 4, -5}, 0.02f);
        EXPECT_EQ(matrix.Transpose().GetRow(2), matrix.GetColumn(2));
    }
    // A scale of 0 flattens space and can't be undone.
    EXPECT_EQ(Matrix4x4::TRS({1, 2, 3}, Quaternion::Euler(20, 130, -70), {2, 0, 3}).Inverse(), Matrix4x4::zero);

    const Quaternion rotation = pose.GetRotation();
    const Vector3 scale = pose.GetLossyScale();
    // Position, rotation and scale read from a mirrored pose have to build the same matrix again.
    EXPECT_EQ(Matrix4x4::TRS(pose.GetPosition(), rotation, scale), pose);

    // What stands on the near and on the far plane, seen along -z.
    EXPECT_NEAR(projection.MultiplyPoint({0, 0, -0.3f}).z, -1, 1e-4);
    EXPECT_NEAR(projection.MultiplyPoint({0, 0, -1000}).z, 1, 1e-4);
    // Half of the 60 degrees is pi / 6, so at a depth of 10 this point lies on the upper edge. It
    // lands on 1 only if the result is divided by the depth.
    EXPECT_NEAR(projection.MultiplyPoint({0, std::tan(Maths::pi / 6) * 10, -10}).y, 1, 1e-5);
    EXPECT_EQ(Matrix4x4::Ortho(-3, 4, -1, 2, 0.1f, 50).MultiplyPoint({4, -1, -50}), (Vector3{1, -1, 1}));
}

TEST(Shapes, HaveTheirEdgesWhereTheyBelong) {
    // Spans 1 to 4 and 2 to 6. The lower edges belong to it, the upper ones don't, so rects side
    // by side share no point.
    Rect rect{1, 2, 3, 4};
    EXPECT_TRUE(rect.Contains({1, 2}) && !rect.Contains({4, 3}) && !rect.Contains({2, 6}));
    // Moving the lower corner keeps the upper one at (4, 6), so the size grows. SetCenter below
    // keeps the size instead.
    rect.SetMin({0, 0});
    EXPECT_EQ(rect, (Rect{0, 0, 4, 6}));
    rect.SetXMax(2);
    rect.SetCenter({0, 0});
    EXPECT_EQ(rect, (Rect{-1, -3, 2, 6}));
    const RectOffset border{1, 2, 3, 4};
    EXPECT_EQ(border.Remove(border.Add(rect)), rect);
    // The lower edge at -3 moves out by the border's third value, 3.
    EXPECT_EQ(border.Add(rect).GetYMin(), -6);

    Bounds box = Bounds::FromSize(Vector3::zero, Vector3::one * 2);
    // Unlike a Rect, a box contains its upper edges too.
    EXPECT_TRUE(box.Contains(Vector3::one) && !box.Contains({1.01f, 0, 0}));
    EXPECT_TRUE(box.Intersects(Bounds::FromMinMax({1, 0, 0}, {2, 1, 1}))) << "they touch";
    EXPECT_FALSE(box.Intersects(Bounds::FromMinMax({1.1f, 0, 0}, {2, 1, 1})));
    box.Encapsulate(Vector3{5, 0, 0});
    // The amount is split between both sides: x from -1 to 5 becomes -2 to 6.
    box.Expand(2);
    EXPECT_EQ(box, Bounds::FromMinMax({-2, -2, -2}, {6, 2, 2}));
    EXPECT_EQ(Plane::Through({0, 3, 0}, Vector3::up).DistanceTo({7, 5, 7}), 2);
}

TEST(AnimationCurve, RunsThroughItsKeysAndWrapsOutside) {
    auto flat = AnimationCurve::EaseInOut(0, 0, 1, 1);
    // Level at both ends, the curve is 3t² - 2t³, and at 0.2 that is 0.12 - 0.016 = 0.104.
    EXPECT_NEAR(flat.Evaluate(0.2f), 0.104, 1e-6);
    // Both values are 0, so the height comes from the slopes alone: (2 + 2) / 8 = 0.5.
    EXPECT_NEAR((AnimationCurve{{{0, 0, 0, 2}, {1, 0, -2, 0}}}).Evaluate(0.5f), 0.5, 1e-6);
    EXPECT_EQ(AnimationCurve().Evaluate(3), 0);
    EXPECT_EQ((AnimationCurve{{{5, 7}}}).Evaluate(-100), 7);
    const float steep = std::numeric_limits<float>::infinity();
    // An infinite slope makes a step: the earlier key's value holds until the next key.
    EXPECT_EQ((AnimationCurve{{{0, 3, 0, 0}, {1, 5, steep, 0}}}).Evaluate(0.99f), 3);

    auto line = AnimationCurve::Linear(1, 10, 3, 30);
    EXPECT_EQ(line.Evaluate(0), 10);
    EXPECT_EQ(line.Evaluate(4), 30);
    line.preWrapMode = WrapMode::Loop, line.postWrapMode = WrapMode::PingPong;
    // The keys span 2 units from 1 to 3. Looping takes 0.5 to 2.5, so 25. Back and forth, 3.5 is
    // half a unit past the end and reads 2.5 again; 5.5 has turned at 5 and reads 1.5, so 15.
    for (auto [time, value] : {std::pair(0.5f, 25.0f), {-2.0f, 20.0f}, {3.5f, 25.0f}, {5.5f, 15.0f}, {7.5f, 25.0f}})
        EXPECT_NEAR(line.Evaluate(time), value, 1e-4) << time;

    // The new key's index comes back. A second key at the same time is refused with -1, and the
    // first keeps its value.
    EXPECT_EQ(line.AddKey({2, 0}), 1);
    EXPECT_EQ(line.AddKey({2, 5}), -1);
    EXPECT_EQ(line.Evaluate(2), 0);
}

TEST(Gradient, StepsWhereTwoKeysMeet) {
    EXPECT_EQ(Gradient().Evaluate(0.5f), Color::white);
    // The keys are given out of order and have to be sorted by time, but the two at 0.5 must keep
    // their order: black ends the first half and white starts the second.
    const Gradient gradient{{{Color::blue, 1}, {Color::red, 0}, {Color::black, 0.5f}, {Color::white, 0.5f}}, {{0, 0}, {1, 0.5f}}};
    // Halfway from red to black, and halfway from alpha 0 to alpha 1, which have keys of their
    // own.
    EXPECT_EQ(gradient.Evaluate(0.25f), (Color{0.5f, 0, 0, 0.5f}));
    EXPECT_EQ(gradient.Evaluate(0.5f), Color::white);
    EXPECT_EQ(gradient.Evaluate(9), Color::blue);
}

TEST(Random, RepeatsWithItsSeedAndStaysInRange) {
    Random::Seed(42);
    const float first = Random::Value();
    int seen = 0;
    for (int i = 0; i < 1000; ++i) {
        const int number = Random::Range(-2, 3);
        ASSERT_TRUE(number >= -2 && number < 3);
        // Marks the numbers -2 to 2 as bits 0 to 4; all five together are 31.
        seen |= 1 << (number + 2);
    }
    EXPECT_EQ(seen, 31) << "each of the five numbers came up";
    // An empty range gives its lower end.
    EXPECT_EQ(Random::Range(7, 7), 7);
    // The width of this range doesn't fit an int.
    EXPECT_GE(Random::Range(lowest, highest), lowest);
    Random::Seed(42);
    EXPECT_EQ(Random::Value(), first);
}

TEST(LayerMask, FindsLayersByExactName) {
    // The names are shared by the whole program, so they are put back at the end.
    const auto before = LayerMask::names;
    LayerMask::names = {"Default", "", "", "Road"};
    EXPECT_EQ(LayerMask::NameToLayer("Road"), 3);
    EXPECT_EQ(LayerMask::NameToLayer("road"), -1);
    EXPECT_EQ(LayerMask::NameToLayer(""), -1);
    // Bit 0 and bit 3 make 1 + 8 = 9; the unknown name adds nothing.
    EXPECT_EQ(LayerMask::GetMask({"Default", "Road", "Sea"}).value, 9);
    // The -1 of an unknown name turns into an empty mask rather than a shift by -1.
    EXPECT_EQ(LayerMask::Bit(-1), 0);
    // Layer 31 uses the sign bit of a 32-bit mask, so the mask is negative as an int and still has
    // to work.
    EXPECT_TRUE(LayerMask{LayerMask::Bit(31)}.Contains(31));
    LayerMask::names = before;
}

} // namespace
