/*
 * Drives particle systems frame by frame and checks how many particles live, where they stand and
 * how they look. A test makes a sleeping system, sets it up, wakes it and runs frames; Simulate
 * leaps ahead without them. Places and sizes are read back from the quads that the system fills
 * for drawing, four corners to a particle. Many of the numbers rest on a fixed capture frame rate
 * and on the first step after a start taking no time, so n + 1 frames make n steps. The last test
 * compares a rendered picture.
 */
#include "builder/TextBundles.h"
#include "engine/content/AssetBundle.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/geometry/FrameQuads.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/platform/Time.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneManager.h"
#include "support/TemporaryFolder.h"
#include "support/pictures/Allocations.h"
#include "support/pictures/PictureTest.h"

namespace Engine {

struct ParticleTest : PictureTest {
    // Hooks the stepping of particle systems into the frame, which is what lets Frame::Run move
    // them in these tests.
    ParticleTest() { Frame::At(Phase::AfterLate, "particles", &ParticleSystem::StepAll); }

    // Asleep, so that it can be set up.
    static ParticleSystem& Make(Transform* parent = nullptr) {
        const Ref<SceneObject> object = SceneObject::Make("Effect", parent);
        object->SetActive(false);
        ParticleSystem& system = *object->AddComponent<ParticleSystem>();
        // Most tests have no camera, and a system that waits to be seen would stand still in them.
        system.main.cullingMode = ParticleCulling::Always;
        return system;
    }
    static ParticleSystem& Wake(ParticleSystem& system) {
        system.sceneObject->SetActive(true);
        return system;
    }
    static void Frames(int count) {
        for (int i = 0; i < count; ++i) Frame::Run();
    }
    // Right and up span the plane of the quads, so here they lie flat in x and y. The vector is
    // sized first because FillQuads writes through a bare pointer.
    static std::vector<QuadCorner> CornersOf(const ParticleSystem& system) {
        std::vector<QuadCorner> corners(4 * system.GetParticleCount());
        system.FillQuads(Vector3::right, Vector3::up, corners.data());
        return corners;
    }
    // The first one is the oldest.
    static Vector3 PlaceOf(const ParticleSystem& system, size_t particle) {
        const auto corners = CornersOf(system);
        // Corners 0 and 2 lie diagonally opposite, so the middle between them is the particle's
        // centre. Through at, a particle that doesn't exist throws instead of reading past the
        // end.
        return (corners.at(4 * particle).position + corners.at(4 * particle + 2).position) / 2;
    }
    // One particle that stands still in the middle.
    static void MakeSingle(ParticleSystem& system) {
        // A burst lists its time, then the least and greatest number, here exactly one at the
        // start.
        system.emission = {.rateOverTime = 0, .bursts = {{0, 1, 1}}};
        system.main.startSpeed = 0;
        system.shape.radius = 0;
    }
};

TEST_F(ParticleTest, TheirNumberSettlesAtAnyFrameRate) {
    for (const int framerate : {100, 7}) {
        Time::captureFramerate = framerate;
        ParticleSystem &usual = Wake(Make()), &full = Make();
        // Below the 50 it would otherwise reach, so the limit is what holds it at 20.
        full.main.maxParticles = 20;
        Wake(full);
        Frame::Run();
        EXPECT_EQ(usual.GetParticleCount(), 0u) << "the first step takes no time";
        Frames(2 * framerate);
        EXPECT_NEAR(static_cast<double>(usual.GetParticleCount()), 20, 1);
        Frames(10 * framerate);
        // Births and deaths balance at 10 times 5. One more or less is allowed, as a birth and a
        // death may fall on either side of a frame.
        EXPECT_NEAR(static_cast<double>(usual.GetParticleCount()), 50, 1) << "10 a second live 5 seconds";
        EXPECT_EQ(full.GetParticleCount(), 20u);
        EXPECT_TRUE(usual.IsPlaying());
    }
}

// Those that came within a long step stand where shorter ones would have brought them.
TEST_F(ParticleTest, LongStepsLeadWhereShortOnesDo) {
    std::vector<Vector3> places;
    for (const int framerate : {100, 5}) {
        Time::captureFramerate = framerate;
        ParticleSystem& system = Make();
        system.main.gravityModifier = 1;
        // A box without size makes them all start at one point, which leaves their age as the
        // difference between them.
        system.shape = {.type = ParticleShape::Box, .size = {}};
        Wake(system);
        // The extra frame makes up for the first step, giving exactly 2 seconds at both rates. At
        // 5 frames a second each step covers two births.
        Frames(framerate * 2 + 1);
        ASSERT_GE(system.GetParticleCount(), 19u);
        places.push_back(PlaceOf(system, 5));
    }
    EXPECT_LT(Maths::Distance(places[0], places[1]), 0.01f);
    // Ten a second puts the births at 0.1, 0.2 and so on. Particle 5 is the sixth, born at 0.6 and
    // 1.4 seconds old by now. It has fallen by half of 9.81 times 1.4 squared, about 9.6, and
    // flown 7 forward at speed 5.
    EXPECT_NEAR(places[0].y, -9.81f * 1.4f * 1.4f / 2, 0.02f);
    EXPECT_NEAR(places[0].z, 5 * 1.4f, 0.02f);
}

TEST_F(ParticleTest, BurstsComeOnceARound) {
    Time::captureFramerate = 10;
    ParticleSystem& system = Make();
    // Deliberately no multiple of the 0.1 second step, so that a round ends in the middle of one.
    system.main.duration = 0.35f;
    system.main.startLifetime = 100;
    system.emission = {.rateOverTime = 0, .bursts = {{0, 1, 1}, {0.2f, 10, 10}}};
    Wake(system);
    std::vector<size_t> counts;
    for (int i = 0; i < 8; ++i) {
        Frame::Run();
        counts.push_back(system.GetParticleCount());
    }
    // The frames stand at 0, 0.1 and so on up to 0.7 seconds. Rounds begin at 0, 0.35 and 0.7 with
    // one particle each, and ten more follow 0.2 later, at 0.2 and 0.55. Hence the steps to 11,
    // 12, 22 and 23.
    EXPECT_EQ(counts, (std::vector<size_t>{1, 1, 11, 11, 12, 12, 22, 23}));
    system.SetTime(0.3f);
    Frame::Run();
    // From 0.3 the next step passes 0.35 and starts a round, adding one. The ten due at 0.2 are
    // not made up for.
    EXPECT_EQ(system.GetParticleCount(), 24u) << "a jump leaves out what lies between";
}

TEST_F(ParticleTest, PlayPauseStopAndClear) {
    Time::captureFramerate = 10;
    ParticleSystem &system = Wake(Make()), &below = Wake(Make(system.transform));
    Frames(11);
    EXPECT_NEAR(system.GetTime(), 1, 1e-4);
    system.Pause();
    Frames(5);
    // Pausing reaches the child as well, unlike the Stop(false) further down.
    EXPECT_FALSE(system.IsPlaying() || below.IsPlaying());
    EXPECT_EQ(system.GetParticleCount(), 10u);
    system.Play();
    Frames(5);
    EXPECT_NEAR(system.GetTime(), 1.5f, 1e-4) << "goes on";
    system.Stop(false);
    Frames(10);
    EXPECT_FALSE(system.IsPlaying());
    EXPECT_TRUE(below.IsPlaying());
    // One second without births; the oldest is about 2.4 seconds old and lives for 5, so none has
    // died yet.
    EXPECT_EQ(system.GetParticleCount(), 15u) << "they live on";
    system.Play();
    Frames(2);
    // After Stop, Play begins a new run, whose first step again takes no time. Two frames thus
    // make 0.1 seconds and one new particle on top of the 15.
    EXPECT_NEAR(system.GetTime(), 0.1f, 1e-4) << "anew";
    EXPECT_EQ(system.GetParticleCount(), 16u);
    system.Clear();
    EXPECT_EQ(system.GetParticleCount() + below.GetParticleCount(), 0u);

    system.sceneObject->SetActive(false);
    // Without effect on a sleeping object; it is the waking below that starts it, from time 0.
    system.Play();
    EXPECT_FALSE(system.IsPlaying());
    system.sceneObject->SetActive(true);
    EXPECT_TRUE(system.IsPlaying()) << "on awake, each time";
    EXPECT_EQ(system.GetTime(), 0);
}

TEST_F(ParticleTest, WhatDoesNotLoopEndsWithItsLastParticle) {
    Time::captureFramerate = 10;
    ParticleSystem& system = Make();
    system.main.loop = false;
    system.main.duration = 1;
    system.main.startLifetime = 2;
    system.main.startDelay = 0.5f;
    Wake(system);
    int frames = 0;
    size_t most = 0;
    // The limit of 100 ends the loop even if the system never stops.
    for (; system.IsPlaying() && frames < 100; ++frames) {
        Frame::Run();
        most = std::max(most, system.GetParticleCount());
    }
    EXPECT_EQ(most, 10u);
    // The delay of 0.5, the duration of 1 and the 2 seconds that the last particle lives make 3.5
    // seconds. That is 35 steps and the first frame.
    EXPECT_NEAR(frames, 36, 1);
}

TEST_F(ParticleTest, TheSameSeedGivesTheSamePicture) {
    ParticleSystem &first = Wake(Make()), &second = Wake(Make());
    const auto simulate = [](ParticleSystem& system) {
        // Starts over from zero and leaves the system stopped. Ten a second for 2.05 seconds make
        // 20, with the odd 0.05 keeping the end clear of a birth.
        system.Simulate(2.05f);
        EXPECT_EQ(system.GetParticleCount(), 20u);
        EXPECT_FALSE(system.IsPlaying());
        return PlaceOf(system, 7);
    };
    const Vector3 place = simulate(first);
    EXPECT_EQ(place, simulate(first));
    // Two systems of one scene get different seeds, so that equal effects side by side don't look
    // alike.
    EXPECT_NE(place, simulate(second));
    // The last false keeps what is there instead of starting over: 3.05 seconds in all, so 30
    // particles.
    first.Simulate(1, true, false);
    EXPECT_EQ(first.GetParticleCount(), 30u) << "goes on from there";

    SceneManager::UnloadAll();
    // Unloading the scenes starts the seeds anew, so the place in the order of creation decides
    // the picture, not what ran before.
    EXPECT_EQ(place, simulate(Wake(Make()))) << "the first one of the next scene";
}

TEST_F(ParticleTest, WhatNobodySeesWaits) {
    // Looks away from the systems, which are placed at z 10.
    Camera& camera = MakeCamera({}, Vector3::back);
    ParticleSystem &automatic = Make(), &once = Make(), &pausing = Make(), &always = Make();
    automatic.main.cullingMode = once.main.cullingMode = ParticleCulling::Automatic;
    // Automatic treats a system that ends differently from one that loops: it runs on unseen,
    // while the looping one waits.
    once.main.loop = false;
    pausing.main.cullingMode = ParticleCulling::Pause;
    pausing.main.loop = false;
    for (ParticleSystem* system : {&automatic, &once, &pausing, &always}) {
        system->transform->SetPosition({0, 0, 10});
        Wake(*system);
    }
    const auto isMoving = [](const ParticleSystem& system) {
        const float before = system.GetTime();
        Frames(2);
        return system.GetTime() > before;
    };
    Frames(50);
    EXPECT_EQ(automatic.GetParticleCount() + pausing.GetParticleCount(), 0u);
    EXPECT_GT(once.GetParticleCount(), 5u);
    EXPECT_TRUE(isMoving(always));
    camera.transform->SetForward(Vector3::forward);
    // Gives the turned camera time to be taken into account before the clocks are compared.
    Frames(2);
    EXPECT_TRUE(isMoving(automatic) && isMoving(pausing));
    camera.transform->SetForward(Vector3::back);
    Frames(2);
    EXPECT_FALSE(isMoving(automatic) || isMoving(pausing));
}

TEST_F(ParticleTest, ParticlesStayInTheirSpace) {
    for (const ParticleSpace space : {ParticleSpace::Local, ParticleSpace::World}) {
        ParticleSystem& system = Make();
        MakeSingle(system);
        system.main.simulationSpace = space;
        system.main.startSize = 2;
        system.transform->SetPosition({1, 0, 0});
        system.transform->SetLocalScale({3, 3, 3});
        Wake(system);
        Frames(2);
        const auto corners = CornersOf(system);
        // A size of 2 in a transform scaled by 3 gives a quad 6 wide and 6 high, in either space.
        EXPECT_EQ(corners.at(2).position - corners.at(0).position, Vector3(6, 6, 0));
        // The quad is centred on x 1 and reaches 3 each way, from -2 to 4. This point lies just
        // inside its left edge, so bounds around the centre alone wouldn't hold it.
        EXPECT_TRUE(system.GetBounds().Contains({-1.9f, 3, 0}));
        system.transform->SetPosition({5, 0, 0});
        Frame::Run();
        // Local particles move along with the transform; those in world space stay at x 1, where
        // they were born.
        EXPECT_EQ(PlaceOf(system, 0).x, space == ParticleSpace::Local ? 5 : 1);
        EXPECT_TRUE(system.GetBounds().Contains({5, 0, 0})) << "new ones come from here";
    }
}

TEST_F(ParticleTest, WhatMovesLeavesThemEvenlyBehind) {
    Time::captureFramerate = 5;
    ParticleSystem& system = Make();
    system.main.simulationSpace = ParticleSpace::World;
    system.main.startSpeed = system.shape.radius = 0;
    system.emission.rateOverTime = 20;
    Wake(system);
    // This frame takes no time, so the moves below are matched by one step of 0.2 seconds each.
    Frame::Run();
    for (int i = 0; i < 3; ++i) {
        system.transform->SetPosition(system.transform->GetPosition() + Vector3(2, 0, 0));
        Frame::Run();
    }
    ASSERT_GE(system.GetParticleCount(), 11u);
    // Four births a step of 2 units lie 0.5 apart, the first at 0.5, because each starts where the
    // emitter was at its moment. Starting at the end of the step would pile them up in fours. The
    // twelfth falls right on the end of the last step, so it is left out.
    for (size_t i = 0; i < 11; ++i) EXPECT_NEAR(PlaceOf(system, i).x, 0.5f * static_cast<float>(i + 1), 1e-3f);
}

// Two curves: each particle has its own share of both.
TEST_F(ParticleTest, SizeAndColourFollowTheirLife) {
    Time::captureFramerate = 10;
    ParticleSystem& system = Make();
    MakeSingle(system);
    system.main.startLifetime = 1;
    system.main.startColor.colorMax = {1, 0.5f, 0, 1};
    system.sizeOverLifetime = {true, 1};
    system.sizeOverLifetime.size.mode = MinMaxMode::Curve;
    system.sizeOverLifetime.size.curveMax = AnimationCurve::Linear(0, 0, 1, 4);
    system.colorOverLifetime.enabled = true;
    system.colorOverLifetime.color.mode = MinMaxMode::Curve;
    system.colorOverLifetime.color.gradientMax.alphaKeys = {{1, 0}, {0, 1}};
    Wake(system);
    // Half a second, which is half of the particle's life: the size curve from 0 to 4 stands at 2,
    // and alpha at 128.
    Frames(6);
    const auto shown = CornersOf(system);
    EXPECT_NEAR(shown.at(2).position.x - shown.at(0).position.x, 2, 1e-3);
    EXPECT_EQ(shown[0].color, (Color32{255, 128, 0, 128}));

    // Two hundred, so that an average says something. Simulate starts over, which lets the new
    // burst at time 0 go off.
    system.emission.bursts = {{0, 200, 200}};
    system.sizeOverLifetime.size.mode = MinMaxMode::TwoConstants;
    system.sizeOverLifetime.size.constantMin = 1;
    system.sizeOverLifetime.size.constantMax = 2;
    system.Simulate(0.5f);
    double sum = 0;
    const auto all = CornersOf(system);
    for (size_t i = 0; i < all.size(); i += 4) sum += all[i + 2].position.x - all[i].position.x;
    // With its own share between 1 and 2 for each particle, the mean comes close to 1.5; one share
    // for all could land anywhere between.
    EXPECT_NEAR(sum / 200, 1.5, 0.05);
}

TEST_F(ParticleTest, ShapesSendThemTheirWay) {
    ParticleSystem& system = Make();
    system.main.startSpeed = 0;
    system.emission = {.rateOverTime = 0, .bursts = {{0, 500, 500}}};
    Wake(system);
    const auto extents = [&](ParticleShape shape, float speed) {
        system.shape = {.type = shape, .radius = 2, .angle = 45, .size = {2, 4, 6}};
        system.main.startSpeed = speed;
        // One second of flight, so the speed is also the distance covered.
        system.Simulate(1);
        Bounds box{PlaceOf(system, 0), {}};
        for (size_t i = 1; i < system.GetParticleCount(); ++i) box.Encapsulate(PlaceOf(system, i));
        return box;
    };
    const auto expect = [&](ParticleShape shape, float speed, const Vector3& min, const Vector3& max) {
        const Bounds box = extents(shape, speed);
        // The box must nearly fill the expected one, which needs all 500 particles, and below it
        // must hardly reach beyond it. One check alone would pass for a shape that is too small or
        // too large.
        EXPECT_LT(Maths::Distance(box.GetMin(), min) + Maths::Distance(box.GetMax(), max), 0.8f) << static_cast<int>(shape);
        Bounds possible = Bounds::FromMinMax(min, max);
        possible.Expand(0.01f);
        EXPECT_TRUE(possible.Contains(box.GetMin()) && possible.Contains(box.GetMax())) << static_cast<int>(shape);
    };
    expect(ParticleShape::Sphere, 0, {-2, -2, -2}, {2, 2, 2});
    expect(ParticleShape::Sphere, 8, {-10, -10, -10}, {10, 10, 10});
    expect(ParticleShape::Hemisphere, 0, {-2, -2, 0}, {2, 2, 2});
    // Half the sizes are 1, 2 and 3; flying 10 forward shifts z from between -3 and 3 to between 7
    // and 13.
    expect(ParticleShape::Box, 10, {-1, -2, 7}, {1, 2, 13});
    expect(ParticleShape::Circle, 1, {-3, -3, 0}, {3, 3, 0});
    // At 45 degrees the outermost ones go 7.07 sideways and 7.07 forward. With the radius of 2
    // that makes 9.07, while those in the middle go 10 straight ahead.
    expect(ParticleShape::Cone, 10, {-9.07f, -9.07f, 7.07f}, {9.07f, 9.07f, 10});
}

TEST_F(ParticleTest, EffectsAreWrittenShortly) {
    const TemporaryFolder folder;
    Builder::TextBundles bundles;
    // Uses the short forms: a plain number is a constant, a pair gives two bounds, and a mode with
    // keys is a curve.
    bundles.Add("effects", "smoke.prefab", R"({ "components": [{ "ParticleSystem": {
        "main": { "startLifetime": 4, "startSize": [1, 3], "startSpeed": { "mode": "Curve", "curveMax": [[0, 7]] },
                  "startColor": ["#000000", "#FFFFFF"] },
        "colorOverLifetime": { "enabled": true, "color": "#FF0000" } } }] })");
    bundles.Write("effects", folder / "effects");
    const Ref<SceneObject> smoke = AssetBundle::LoadFromFile(folder / "effects")->LoadAsset<SceneObject>("smoke");
    const auto& system = *smoke->GetComponent<ParticleSystem>();
    EXPECT_EQ(system.main.startLifetime, MinMaxCurve(4));
    // The second argument is the particle's share between both ends: 1 plus a quarter of 2.
    EXPECT_EQ(system.main.startSize.Evaluate(0, 0.25f), 1.5f);
    EXPECT_EQ(system.main.startSpeed.Evaluate(0, 0), 7);
    EXPECT_EQ(system.main.startColor.Evaluate(0, 0.5f), Color(0.5f, 0.5f, 0.5f, 1));
    EXPECT_EQ(system.colorOverLifetime.color.Evaluate(0, 0.5f), Color::red);
    AssetBundle::UnloadAllAssetBundles(true);
}

// Whatever a downloaded effect says.
TEST_F(ParticleTest, WildNumbersDoNoHarm) {
    // Not a number, both infinities, a negative, a huge, a zero and one too small for a normal
    // float.
    for (const float wild : {NAN, INFINITY, -INFINITY, -1.0f, 1e30f, 0.0f, 1e-40f}) {
        ParticleSystem& system = Make();
        system.main.duration = system.main.simulationSpeed = system.main.gravityModifier = wild;
        system.main.startDelay = system.main.startLifetime = system.main.startSpeed = system.main.startSize = wild;
        system.emission.rateOverTime = wild;
        // Least and greatest come in both orders, with a negative number and one near the limit of
        // an int.
        system.emission.bursts = {{wild, -5, 2000000000}, {0, 2000000000, -5}};
        system.shape.radius = system.shape.angle = wild;
        system.sizeOverLifetime = {true, wild};
        Wake(system);
        Frames(3);
        // Called for filling the quads with such values; the corners themselves aren't looked at.
        CornersOf(system);
        EXPECT_LE(system.GetParticleCount(), 1000u);
        // Puts it to sleep, so that it doesn't run along with the systems of the next rounds.
        system.sceneObject->SetActive(false);
    }
    ParticleSystem& greedy = Make();
    greedy.main.maxParticles = 2000000000;
    // The limit can be set without complaint; copying the object is what throws.
    EXPECT_THROW(Instantiate(greedy.sceneObject), std::runtime_error);
}

TEST_F(ParticleTest, SteadyFramesAllocateNothing) {
    MakeCamera({0, 0, -10}, {});
    // A short life brings births and deaths into balance early, so the counted frames contain
    // both.
    for (int i = 0; i < 5; ++i) Wake(Make()).main.startLifetime = 0.5f;
    // Lets storage that grows on first use reach its size before counting starts.
    Frames(60);
    const size_t before = CountAllocations();
    Frames(30);
    EXPECT_EQ(CountAllocations(), before);
}

// Soft white dots, as smoke is made of.
static Ref<Texture2D> MakePuff() {
    const Ref<Texture2D> puff = New<Texture2D>(32, 32);
    std::vector<Color> pixels;
    for (int y = 0; y < 32; ++y)
        for (int x = 0; x < 32; ++x) {
            // The middle of 32 pixels lies between the 16th and 17th, at 15.5.
            const float distance = Maths::Magnitude(Vector2(static_cast<float>(x) - 15.5f, static_cast<float>(y) - 15.5f)) / 16;
            // Alpha falls from almost 1 in the middle to about 0.06 where the edges are nearest.
            // The corners lie at 1.37, where the formula goes below zero, hence the max.
            pixels.push_back({1, 1, 1, std::max(0.0f, 1 - distance * distance)});
        }
    puff->SetPixels(pixels);
    puff->wrapMode = TextureWrapMode::Clamp;
    puff->Apply();
    return puff;
}

TEST_F(ParticleTest, SmokeRisesBeforeTheSky) {
    UseScreen(240, 320);
    UseSky();
    MakeSun({1, -1, 1});
    MakeCamera({0, 3, -11}, {0, 3.5f, 0});
    MakeThing(PrimitiveType::Cube, {0, 0, 0}, {0.6f, 0.3f, 0.2f, 1});
    ParticleSystem& smoke = Make();
    smoke.transform->SetPosition({0, 0.5f, 0});
    // Particles leave along the forward axis, so this points the cone at the sky.
    smoke.transform->SetForward(Vector3::up);
    smoke.main.startLifetime = 4;
    smoke.main.startSpeed = 1.5f;
    smoke.main.startSize.mode = MinMaxMode::TwoConstants;
    smoke.main.startSize.constantMin = 0.8f;
    smoke.main.startSize.constantMax = 1.4f;
    // A single colour is kept in colorMax as long as the mode isn't changed.
    smoke.main.startColor.colorMax = {0.35f, 0.35f, 0.38f, 0.7f};
    smoke.shape = {.type = ParticleShape::Cone, .radius = 0.2f, .angle = 12};
    smoke.sizeOverLifetime.enabled = true;
    smoke.sizeOverLifetime.size.mode = MinMaxMode::Curve;
    smoke.sizeOverLifetime.size.curveMax = AnimationCurve::Linear(0, 0.5f, 1, 2);
    smoke.colorOverLifetime.enabled = true;
    smoke.colorOverLifetime.color.mode = MinMaxMode::Curve;
    smoke.colorOverLifetime.color.gradientMax.alphaKeys = {{0, 0}, {1, 0.15f}, {0, 1}};
    Wake(smoke);
    // Not added here: the renderer comes along with the particle system.
    auto& renderer = *smoke.GetComponent<Renderer>();
    renderer.GetMaterial()->SetMainTexture(MakePuff().Get());
    // Long enough for a full column of smoke, with particles of many ages in the picture.
    Frames(250);
    ExpectPicture("smoke");
}

} // namespace Engine
