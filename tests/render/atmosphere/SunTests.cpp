/*
 * Checks the sun's astronomy, the sphere that carries the sky, and the clock that joins the two.
 * Plain tests feed SunInfo and SkySphere known numbers and compare directions, moments and texture
 * coordinates. The SunTest fixture puts a sun object with a profile into a scene: the test sets an
 * hour, runs frames, and reads back where the light points and stands. Other tests step the
 * profile's clock by hand to see days, zones and dates roll over.
 */
#include "render/atmosphere/day/DayNightCycleProfile.h"
#include "render/atmosphere/day/SkySphere.h"
#include "render/atmosphere/day/SunObject.h"

#include "support/pictures/PictureTest.h"

#include <algorithm>

namespace SrpEngine::SrpFeatures {

// Compares by distance, so the errors of the three axes together must stay below 0.002; for unit
// vectors that is about a tenth of a degree.
static void ExpectNear(const Vector3& found, const Vector3& expected) {
    EXPECT_LT(Maths::Distance(found, expected), 0.002f) << found.x << " " << found.y << " " << found.z;
}

TEST(SunInfoTest, KnowsWhereTheSunStandsAndWhenItRises) {
    constexpr double hour = 3600;
    SunInfo info{.dateTime = DateTime({.year = 2000, .month = 9, .day = 21, .hour = 18}),
                 .latitude = 40.7608,
                 .longitude = -111.891,
                 .axisTilt = 23.439};
    info.CalculateSunForward(0);
    ExpectNear(info.towardsSun, {-0.349f, 0.714f, 0.607f});
    EXPECT_EQ(info.lightWay, -info.towardsSun);
    // Seconds of the same clock as `dateTime`. At 111.891 degrees west the sun is 7.46 hours late,
    // so the day runs from 13.27 to 25.45, and sunset wraps past midnight to 1.45, before sunrise
    // in number.
    const std::pair<double, double> moments[] = {
        {info.dawn, 12.45 * hour}, {info.sunRise, 13.27 * hour}, {info.sunSet, 1.45 * hour}, {info.dusk, 2.27 * hour}};
    for (const auto& [found, expected] : moments) EXPECT_NEAR(found, expected, 120);

    // The argument turns the result about the vertical axis and leaves the height alone: (-0.349,
    // 0.714, 0.607) becomes (0.607, 0.714, 0.349).
    const Vector3 before = info.towardsSun;
    info.CalculateSunForward(90);
    ExpectNear(info.towardsSun, {before.z, before.y, -before.x});

    SunInfo polarNight{.dateTime = DateTime({.year = 2000, .month = 12, .day = 21, .hour = 12}), .latitude = 80, .axisTilt = 23.439};
    // At noon the sun stands 90 - 80 - 23.4 = -13.4 degrees high, so it never rises. The 1 put
    // here beforehand shows that the calculation clears old moments instead of leaving them.
    polarNight.sunRise = 1;
    polarNight.CalculateSunForward(0);
    EXPECT_NEAR(polarNight.towardsSun.y, std::sin(-13.4f * Maths::degreesToRadians), 0.002f);
    EXPECT_EQ(polarNight.dawn + polarNight.sunRise + polarNight.sunSet + polarNight.dusk, 0);
}

TEST(SkySphereTest, IsRoundClosedAndLooksOutwards) {
    for (const int subdivisions : {0, 1, 4}) {
        const Ref<Mesh> mesh = SkySphere::Create("Sky", subdivisions, UVMode::Sphere);
        EXPECT_EQ(mesh->GetName(), "SkySphere");
        const auto vertices = mesh->GetVertices(), normals = mesh->Get<Vector3>(VertexInput::Normal);
        const auto places = mesh->Get<Vector2>(VertexInput::UV0);
        const auto triangles = mesh->GetTriangles();
        // An octahedron has 8 faces of 3 corners, 24 indices, and each subdivision makes four
        // triangles of one: 24, 96, and 6144 for four subdivisions.
        EXPECT_EQ(triangles.size(), 24u << 2 * subdivisions);
        double volume = 0;
        for (size_t i = 0; i < triangles.size(); i += 3) {
            const int a = triangles[i], b = triangles[i + 1], c = triangles[i + 2];
            // The signed volume of the tetrahedron from the centre to this triangle. One wound the
            // wrong way would subtract its share, so the sum checks winding and closedness
            // together.
            volume += Maths::Dot(Maths::Cross(vertices[a], vertices[b]), vertices[c]) / 6.0;
            if (std::abs(vertices[a].y) + std::abs(vertices[b].y) + std::abs(vertices[c].y) > 2) continue; // poles have no side
            // A face of the octahedron covers a quarter of the way round, hence 0.26. A triangle
            // that crossed the picture's seam with shared vertices would run from, say, 0.95 to
            // 0.05 and span 0.9.
            const auto [least, most] = std::minmax({places[a].x, places[b].x, places[c].x});
            EXPECT_LE(most - least, 0.26f) << "no triangle shows the whole picture";
        }
        const double whole = 4.18879;
        // The bare octahedron holds 4/3, the lower bound for the coarse meshes. Flat triangles lie
        // inside the ball, so even the finest one stays below 4/3 of pi.
        EXPECT_GT(volume, subdivisions == 4 ? 0.98 * whole : 1.33);
        EXPECT_LT(volume, whole);
        for (size_t i = 0; i < vertices.size(); ++i) {
            EXPECT_NEAR(Maths::Magnitude(vertices[i]), 1, 1e-5f);
            EXPECT_LT(Maths::Distance(normals[i], vertices[i]), 0.0002f);
        }
    }
}

TEST(SkySphereTest, CarriesPicturesInManyWays) {
    const auto place = [](UVMode mode, const Vector3& way) {
        const Ref<Mesh> mesh = SkySphere::Create("", 2, mode);
        const auto vertices = mesh->GetVertices();
        // Two subdivisions put vertices on the axes and halfway between them, so the ways asked
        // for below meet a vertex and need no interpolation.
        const auto nearest = std::ranges::min_element(vertices, {}, [&](const Vector3& vertex) { return Maths::Distance(vertex, way); });
        return mesh->Get<Vector2>(VertexInput::UV0)[nearest - vertices.begin()];
    };
    struct Case {
        UVMode mode;
        Vector3 way;
        Vector2 place;
    };
    const float half = std::sqrt(0.5f);
    // The middle of a dome's picture is its pole and 90 degrees away is the rim, so 45 degrees
    // gives 0.5 + 0.25 = 0.75. The double dome halves the width for two discs: the upper one has
    // its middle at 0.75 and gives 0.875, the lower one at 0.25 and gives 0.375.
    const Case cases[] = {
        {UVMode::Sphere, {0, half, -half}, {0.5f, 0.75f}},
        {UVMode::Panorama, {-1, 0, 0}, {0.25f, 0}},
        {UVMode::Panorama, {0, -half, -half}, {0.5f, 0}},
        {UVMode::PanoramaMirrorDown, {0, -half, -half}, {0.5f, half}},
        {UVMode::Dome, {1, 0, 0}, {1, 0.5f}},
        {UVMode::DomeMirrorDown, {half, -half, 0}, {0.75f, 0.5f}},
        {UVMode::DomeDouble, {half, half, 0}, {0.875f, 0.5f}},
        {UVMode::DomeDouble, {half, -half, 0}, {0.375f, 0.5f}},
        {UVMode::FishEyeMirrored, {half, 0, -half}, {0.75f, 0.5f}},
        {UVMode::FishEye360, {half, 0, -half}, {0.875f, 0.5f}},
    };
    for (const Case& one : cases) {
        const Vector2 found = place(one.mode, one.way);
        EXPECT_LT(Maths::Distance(found, one.place), 0.001f) << static_cast<int>(one.mode) << ": " << found.x << " " << found.y;
    }
}

TEST(SkySphereTest, IsHitByRays) {
    float amount, distance;
    const Vector4 sphere{0, 0, 10, 4}; // of radius 2
    // The ray enters at 8 and leaves at 12, so `amount` is the length inside the sphere, 4. Cut
    // off at 9, it has only 1 left inside.
    EXPECT_TRUE(SkySphere::RaySphereIntersect({}, Vector3::forward, 100, sphere, amount, distance));
    EXPECT_FLOAT_EQ(distance, 8);
    EXPECT_FLOAT_EQ(amount, 4);
    EXPECT_TRUE(SkySphere::RaySphereIntersect({}, Vector3::forward, 9, sphere, amount, distance));
    EXPECT_FLOAT_EQ(amount, 1);
    EXPECT_FALSE(SkySphere::RaySphereIntersect({}, Vector3::up, 100, sphere, amount, distance));
}

struct SunTest : PictureTest {
    Ref<SrpDayNightCycleProfile> profile = ScriptableObject::CreateInstance<SrpDayNightCycleProfile>();

    SrpSunObject& MakeSunObject() {
        auto* sun = MakeSun({0, -1, 0}).sceneObject->AddComponent<Client::QxSunObject>();
        sun->dayNightProfile = profile;
        SrpSunObject::ofScene = sun;
        return *sun;
    }
};

TEST_F(SunTest, StandsWhereItsHourSays) {
    MakeCamera({0, 2, -5}, {}).sceneObject->tag = "MainCamera";
    SrpSunObject& sun = MakeSunObject();
    const auto towards = [&](float hour) {
        sun.hour = hour;
        // A speed of zero holds the clock at the hour just set while the frames run.
        profile->speed = 0;
        Frame::Run();
        Frame::Run();
        return -sun.transform->GetForward();
    };
    // In autumn it rises in the east, stands in the south at noon, and sets in the west; the zone's clock is a little late.
    const Vector3 morning = towards(6), noon = towards(12), evening = towards(18);
    EXPECT_LT(morning.x, -0.9f);
    EXPECT_NEAR(morning.y, 0, 0.3f);
    ExpectNear(noon, {-0.349f, 0.714f, 0.607f});
    EXPECT_GT(evening.x, 0.9f);
    EXPECT_NEAR(evening.y, 0, 0.3f);

    // Round the camera, within its far plane.
    const Vector3 way = sun.transform->GetPosition() - Camera::Main()->transform->GetPosition();
    // The sun was last set to the evening, so its place must lie that way, 288 units from the
    // camera.
    ExpectNear(way / 288, evening);
    EXPECT_FLOAT_EQ(sun.transform->GetLossyScale().x, 360);
    EXPECT_TRUE(sun.GetMeshFilter()->GetSharedMesh());
    EXPECT_EQ(sun.light.Get(), sun.GetComponent<Light>());
}

TEST_F(SunTest, ClocksRollDaysOver) {
    const auto step = [&](float timeOfDay, float seconds) {
        profile->timeOfDay = timeOfDay;
        // A speed of 2 moves the clock by 20 seconds: 86390 + 20 = 86410, which is 10 seconds into
        // the next day.
        profile->speed = seconds / 10; // the first step is one of 10 seconds
        profile->UpdateTimeOfDay(true);
        return std::tuple(profile->year, profile->month, profile->day, std::round(profile->timeOfDay));
    };
    profile->year = 2000, profile->month = 12, profile->day = 31;
    EXPECT_EQ(step(86390, 20), std::tuple(2001, 1, 1, 10));
    profile->month = 3;
    // Going back from the first of March, 5 - 10 = -5 becomes 86395 of the day before; 2001 is no
    // leap year, so that is the 28th.
    EXPECT_EQ(step(5, -10), std::tuple(2001, 2, 28, 86395));
    EXPECT_EQ(step(100, 86400 * 3), std::tuple(2001, 3, 3, 100)) << "more than a day at once";
    profile->adjustDateWhenDayEnds = false;
    EXPECT_EQ(step(86390, 20), std::tuple(2001, 3, 3, 10));
    // With the night's speed at zero the clock stands still at 100 seconds after midnight,
    // whatever `speed` says.
    profile->nightMultiplier = 1;
    profile->nightSpeed = 0;
    EXPECT_EQ(step(100, 20), std::tuple(2001, 3, 3, 100));

    profile->timeZoneOffsetSeconds = SrpDayNightCycleProfile::zoneOfLongitude;
    profile->UpdateTimeZone();
    // Seven whole hours west, -7 * 3600.
    EXPECT_EQ(profile->timeZoneOffsetSeconds, -25200);
    const DateTime moment({.year = 2024, .month = 2, .day = 29, .hour = 6, .minute = 30}, true);
    profile->SetDateTime(moment);
    // 6.5 * 3600: the zone set just before does not shift the hour.
    EXPECT_EQ(profile->timeOfDay, 23400);
    EXPECT_EQ(profile->GetDateTime(), moment);
    // The year is raised to 1900, the month lowered to 12 and the day brought to a valid one,
    // while the time of day stays.
    profile->year = 0, profile->month = 13, profile->day = 0; // as nobody should author it
    EXPECT_EQ(profile->GetDateTime(), DateTime({.year = 1900, .month = 12, .hour = 6, .minute = 30}, true));
}

TEST_F(SunTest, AMissingSunIsToldOnce) {
    // No sun is made in this test, so each call fails, yet one complaint must do for the three.
    for (int i = 0; i < 3; ++i) profile->UpdateFromProfile(true);
    EXPECT_EQ(std::exchange(complaints, {}), std::vector<std::string>{"UpdateFromProfile fail"});
}

} // namespace SrpEngine::SrpFeatures
