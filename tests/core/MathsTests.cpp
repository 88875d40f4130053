#include "core/maths/BoundsUtility.h"
#include "core/maths/EnclocingCircle.h"
#include "core/maths/EnclocingSphere.h"
#include "core/maths/Packing.h"
#include "core/maths/PoissonDiskSampling.h"
#include "core/maths/SphereBounds.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

TEST(EnclosingShapes, CircleHoldsItsPoints) {
    using Client::EnclocingCircle;
    const auto two = EnclocingCircle::GetEnclosingCircle(std::vector<Vector3>{{0, 0, 0}, {2, 0, 0}});
    EXPECT_EQ(two.center, (Vector3{1, 0, 0}));
    EXPECT_FLOAT_EQ(two.radius, 1.1f);
    const auto three = EnclocingCircle::GetEnclosingCircle(std::vector<Vector3>{{0, 0, 0}, {2, 0, 0}, {1, 0, 2}});
    EXPECT_EQ(three.center, (Vector3{1, 0, 0.75f}));
    EXPECT_FLOAT_EQ(three.radius, 1.35f);
    const auto line = EnclocingCircle::GetEnclosingCircle(std::vector<Vector3>{{0, 0, 0}, {1, 0, 0}, {4, 0, 0}});
    EXPECT_FLOAT_EQ(line.radius, 2.1f);
    EXPECT_EQ(EnclocingCircle::GetEnclosingCircle(std::vector<Vector3>{{5, 5, 5}}).radius, std::numeric_limits<float>::max());
}

TEST(EnclosingShapes, SphereIsTheSmallest) {
    using SrpEngine::EnclocingSphere;
    const auto two = EnclocingSphere::GetEnclosingSphere(std::vector<Vector3>{{-1, 0, 0}, {1, 0, 0}});
    EXPECT_EQ(two.center, Vector3::zero);
    EXPECT_FLOAT_EQ(two.radius, 1.00001f);
    const auto corners = EnclocingSphere::GetEnclosingSphere(std::vector<Vector3>{{1, 1, 1}, {1, -1, -1}, {-1, 1, -1}, {-1, -1, 1}});
    EXPECT_FLOAT_EQ(corners.radius, std::sqrt(3.0f) * 1.00001f);
    EXPECT_EQ(EnclocingSphere::GetEnclosingSphere(std::vector<Vector3>{{5, 5, 5}, {5, 5, 5}}).radius, 0);
    EXPECT_EQ(EnclocingSphere::GetEnclosingSphere({}).radius, 0);

    // Random points on a sphere, and as many inside: the sphere itself must come out.
    RandomGenerator random(7);
    std::vector<Vector3> points;
    for (int i = 0; i < 200; ++i) {
        const Vector3 way = Vector3{random.Range(-1.0f, 1.0f), random.Range(-1.0f, 1.0f), random.Range(-1.0f, 1.0f)}.Normalized();
        points.push_back(Vector3{1, 2, 3} + way * (i % 2 ? 5.0f : random.Range(0.0f, 5.0f)));
    }
    const auto around = EnclocingSphere::GetEnclosingSphere(points);
    EXPECT_LT(Maths::Distance(around.center, Vector3{1, 2, 3}), 0.05f);
    EXPECT_NEAR(around.radius, 5, 0.02);
    for (const Vector3& point : points) EXPECT_LT(Maths::Distance(point, around.center), around.radius + 1e-4f);
}

TEST(BoundsUtility, MeasuresBoxes) {
    using namespace SrpEngine;
    using Algorithm::SrpBoundsCal;
    EXPECT_EQ(BoundsUtility::CalcBoundsInPositions(std::vector<Vector4>{{1, 2, 3, 9}, {-1, 0, 5, 9}}),
              Bounds::FromMinMax({-1, 0, 3}, {1, 2, 5}));
    EXPECT_EQ(BoundsUtility::CalcBoundsInPositions({}), Bounds());
    EXPECT_FLOAT_EQ(SrpBoundsCal::SizeTestInEvalute({0, 0, -10}, 90, Vector3::zero, {1, 2, 0.5f}), 0.2f);

    const auto projection = Matrix4x4::Perspective(90, 1, 0.1f, 100);
    EXPECT_EQ(SrpBoundsCal::CalcBoundsScreenUV({0, 0, -10}, {50, 50, 1}, projection), Vector2::one);
    EXPECT_EQ(SrpBoundsCal::CalcBoundsScreenUV({100, 0, -10}, {1, 1, 1}, projection).x, 0);
    EXPECT_EQ(SrpBoundsCal::CalcBoundsScreenUV({0, 0, -11}, {5, 2.5f, 1}, projection), (Vector2{0.5f, 0.25f}));
}

TEST(SphereBounds, TouchingIsIntersecting) {
    using Kestrom::SphereBounds;
    const Bounds box = Bounds::FromSize(Vector3::zero, Vector3::one * 2);
    EXPECT_TRUE((SphereBounds{{}, 1}.Intersects(SphereBounds{{2, 0, 0}, 1})));
    EXPECT_FALSE((SphereBounds{{}, 1}.Intersects(SphereBounds{{2.001f, 0, 0}, 1})));
    EXPECT_TRUE((SphereBounds{{0, 2, 0}, 1}.Intersects(box)));
    EXPECT_TRUE((SphereBounds{{0.5f, 0, 0}, 0.1f}.Intersects(box)));
    EXPECT_FALSE((SphereBounds{{1.6f, 1.6f, 1.6f}, 1}.Intersects(box)));
}

TEST(Packing, AgreesWithTheShaders) {
    using SrpEngine::Packing;
    EXPECT_EQ(Packing::Pack1616To32({0x12345, 0xABCDE}), 0x2345BCDEu);
    EXPECT_EQ(Packing::UnPack32To1616(0x2345BCDE), (std::array<uint32_t, 2>{0x2345, 0xBCDE}));
    EXPECT_EQ(Packing::BitFieldExtract(0xF0, 4, 4), 15u);
    EXPECT_EQ(Packing::UnpackInt(0.5f, 8), 128u);
    EXPECT_FLOAT_EQ(Packing::UnpackUIntToFloat(Packing::PackFloatToUInt(1, 4, 8), 4, 8), 1);
    EXPECT_EQ(Packing::PackToR10G10B10A2({1, 0, 0.5f, 1}), 3u << 30 | 512u << 20 | 1023u);
    EXPECT_EQ(Packing::UnpackFromR10G10B10A2(Packing::PackToR10G10B10A2({1, 0, 0, 1})), (Vector4{1, 0, 0, 1}));
    EXPECT_EQ(Packing::PackNormalHemiOctEncode(Vector3::right), Vector2::one);
    const Vector3 normal = Vector3{-0.3f, 0.5f, 0.7f}.Normalized();
    EXPECT_EQ(Packing::UnpackNormalHemiOctEncode(Packing::PackNormalHemiOctEncode(normal)), normal);
    EXPECT_EQ(Kestrom::Endian::ReverseBytes(uint32_t{0x11223344}), 0x44332211u);
}

using Client::PoissonDiskSamplingPositionData;
struct Sampler : Client::PoissonDiskSamplingGeneric<PoissonDiskSamplingPositionData> {
    void InitializeFirstPoint() override { SetPoint(GeneratePoint({width, height})); } // on the far edge of the last cell
};

TEST(PoissonDiskSampling, KeepsItsDistance) {
    Random::Seed(3);
    Sampler sampler;
    for (const Vector2 size : {Vector2{10, 10}, Vector2{4 * (1 / 1.4142135f), 1 / 1.4142135f}}) {
        sampler.width = size.x, sampler.height = size.y;
        const auto& points = sampler.Sample();
        EXPECT_GT(points.size(), size.x * size.y * 0.5f);
        for (size_t i = 0; i < points.size(); ++i) {
            const Vector2 a = points[i].position;
            EXPECT_TRUE(a.x >= 0 && a.x <= size.x && a.y >= 0 && a.y <= size.y);
            for (size_t j = 0; j < i; ++j) EXPECT_GE(Maths::Distance(a, points[j].position), 1);
        }
    }
}

} // namespace
