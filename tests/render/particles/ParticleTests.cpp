/*
 * Checks mesh particles through a whole life, from delay over movement to the end, and the parts
 * they are built from: movement, picture sheets, emitters and meshes. Most tests set up a particle
 * while it is inactive, activate it and then hand it time through UpdateParticle, without running
 * frames. Progress from 0 to 1 is the common measure, as positions, angles and pictures are all
 * derived from it. Only the color test draws a frame and reads a pixel.
 */
#include "engine/platform/Time.h"
#include "engine/scene/Instantiate.h"
#include "render/particles/GPUParticle.h"
#include "render/particles/MeshParticleRenderer.h"
#include "render/particles/ShapEmitter.h"
#include "support/pictures/PictureTest.h"

namespace SrpEngine::Particle {

struct ParticleTest : PictureTest {
    MeshParticleRenderer& Make(std::function<void(MeshParticleRenderer&)> set) {
        SceneObject& thing = MakeThing(PrimitiveType::Cube, {0, 0, 5});
        // The component is added and set while the thing is inactive, so it cannot start with
        // default values. The caller has to activate it.
        thing.SetActive(false);
        auto& particle = *thing.AddComponent<MeshParticleRenderer>();
        set(particle);
        return particle;
    }
    static void Pass(MeshParticleRenderer& particle, float seconds, int steps) {
        for (int i = 0; i < steps; ++i) particle.UpdateParticle(seconds / static_cast<float>(steps));
    }
};

TEST_F(ParticleTest, LivesEndAtTheSameTimeInTheSamePose) {
    // At 15 steps a second the four stretches take 6, 3, 6 and 9 steps, at 60 they take 24, 12, 24
    // and 36, so no step is lost to the integer division. With a delay of 0.5 and a duration of 1
    // they end at 0.4, still waiting, at 0.6, shown, at 1.0, half way, and at 1.6, past the end at
    // 1.5.
    for (const int rate : {15, 60}) {
        const Ref<SceneObject> parent = SceneObject::Make("Parent");
        // This offset would turn up in x if the movement were applied in world space.
        parent->transform->SetPosition({10, 0, 0});
        MeshParticleRenderer& mark = Make([](MeshParticleRenderer& particle) {
            particle.duration = 1;
            particle.startDelay = 0.5f;
            particle.enableParticleFunc = MeshParticleRenderer::Moves | MeshParticleRenderer::Rotates;
            particle.intValueArray = {{101, 0}};
            particle.vector4ValueArray = {{103, {4, 0, 0, 0}}, {203, {0, 90, 0, 0}}};
            particle.forceInvisiblesUpdate = true;
        });
        mark.transform->SetParent(parent->transform, false);
        mark.sceneObject->SetActive(true);
        const MeshRenderer& renderer = *mark.GetMeshRenderer();
        for (int life = 0; life < 2; ++life) {
            EXPECT_TRUE(renderer.forceRenderingOff) << "it waits";
            Pass(mark, 0.4f, rate * 2 / 5);
            EXPECT_TRUE(renderer.forceRenderingOff);
            Pass(mark, 0.2f, rate / 5);
            EXPECT_FALSE(renderer.forceRenderingOff);
            Pass(mark, 0.4f, rate * 2 / 5);
            EXPECT_NEAR(mark.transform->GetLocalPosition().x, 4 * mark.GetProgress(), 1e-4f) << "as seen from its parent";
            EXPECT_NEAR(mark.transform->GetLocalEulerAngles().y, 90 * mark.GetProgress(), 1e-2f);
            EXPECT_EQ(mark.GetPlayState(), ParticlePlayState::Playing);
            Pass(mark, 0.6f, rate * 3 / 5);
            EXPECT_TRUE(renderer.forceRenderingOff);
            EXPECT_EQ(mark.GetProgress(), 1);
            EXPECT_EQ(mark.transform->GetLocalPosition(), Vector3(0, 0, 5)) << "where it was";
            // The second round shows that a replay waits out the delay again.
            mark.PlayParticle();
        }
        DestroyNow(parent.Get());
    }
}

TEST_F(ParticleTest, CopiesBeginWhereTheirSourceDid) {
    MeshParticleRenderer& mark = Make([](MeshParticleRenderer& particle) {
        particle.duration = 1;
        particle.enableParticleFunc = MeshParticleRenderer::Moves;
        particle.intValueArray = {{101, 0}};
        particle.vector4ValueArray = {{103, {4, 0, 0, 0}}};
        particle.forceInvisiblesUpdate = true;
    });
    mark.sceneObject->SetActive(true);
    Pass(mark, 0.5f, 30);
    EXPECT_NEAR(mark.transform->GetLocalPosition().x, 2, 1e-4f);
    // The source has moved by 4 * 0.5 = 2, but its copy must start from the unmoved place, or
    // copies of copies would drift away.
    const Ref<SceneObject> copy = Instantiate(Ref<SceneObject>(mark.sceneObject));
    EXPECT_EQ(copy->transform->GetLocalPosition(), Vector3(0, 0, 5));
}

// No display is exact.
TEST_F(ParticleTest, MoveInEachOfSixtyFramesASecond) {
    MeshParticleRenderer& particle = Make([](MeshParticleRenderer& particle) { particle.duration = 5; });
    particle.sceneObject->SetActive(true);
    for (int i = 0; i < 20; ++i) {
        const float before = particle.GetProgress();
        // A sixtieth of a second is about 0.0167, and these steps lie just above and just below
        // it. The shorter one must raise the progress too, or the movement would stutter.
        particle.UpdateParticle(i % 2 ? 0.0164f : 0.0169f);
        EXPECT_GT(particle.GetProgress(), before) << i;
    }
}

TEST_F(ParticleTest, ADurationOfNothingIsOverAtOnce) {
    // A duration of zero leaves a loop nothing to repeat, so it must stop at the first step with
    // its position untouched.
    MeshParticleRenderer& particle = Make([](MeshParticleRenderer& particle) { particle.duration = 0, particle.isLoop = true; });
    particle.sceneObject->SetActive(true);
    Pass(particle, 0.1f, 1);
    EXPECT_EQ(particle.GetPlayState(), ParticlePlayState::Stop);
    EXPECT_EQ(particle.transform->GetLocalPosition(), Vector3(0, 0, 5));
}

TEST_F(ParticleTest, LoopsBeginAnewAndPausesHold) {
    // A start at 25 is 5 seconds into the second round, and 5 / 20 = 0.25. After 16 more it is 1
    // second into the third, 1 / 20 = 0.05.
    MeshParticleRenderer& particle =
        Make([](MeshParticleRenderer& particle) { particle.duration = 20, particle.startTime = 25, particle.isLoop = true; });
    particle.sceneObject->SetActive(true);
    EXPECT_FLOAT_EQ(particle.GetProgress(), 0.25f);
    Pass(particle, 16, 16);
    EXPECT_NEAR(particle.GetProgress(), 0.05f, 1e-4f);
    particle.PauseParticle();
    // Pauses are not counted: one resume ends both, and the 10 seconds in between are not made up
    // for.
    particle.PauseParticle();
    Pass(particle, 10, 10);
    EXPECT_NEAR(particle.GetProgress(), 0.05f, 1e-4f);
    particle.ResumeParticle();
    Pass(particle, 1, 1);
    EXPECT_NEAR(particle.GetProgress(), 0.1f, 1e-4f);
}

TEST_F(ParticleTest, ModulesFollowTheProgress) {
    Move move;
    move.type = MoveType::Square;
    move.moveSquareDistance = {2, 1};
    // The four samples are the middles of the four quarters, each of which has a direction of its
    // own.
    EXPECT_EQ(move.At(0.125f), Vector3(0, 1, 0));
    EXPECT_EQ(move.At(0.375f), Vector3(1, 0, 0));
    move.squareMoveDir = SquareMoveDir::Y;
    EXPECT_EQ(move.At(0.625f), Vector3(-1, 0, 0));
    EXPECT_EQ(move.At(0.875f), Vector3(0, 0, -1));
    UVAnimation sheet;
    sheet.tiles = {4, 2};
    sheet.count = 8;
    sheet.lifeCurve = AnimationCurve::Linear(0, 0, 1, 1);
    // The offsets come first, then the tile counts. 0.75 is column 3 of 4 and 0.5 the upper of two
    // rows, which is picture 3, counted from 0 at the top left.
    EXPECT_EQ(sheet.At(0.5f), Vector4(0.75f, 0.5f, 4, 2));
}

TEST_F(ParticleTest, ShadersGetColorAndPicture) {
    UseScreen(32, 32);
    MakeCamera({}, {0, 0, 1});
    MeshParticleRenderer& particle = Make([](MeshParticleRenderer& particle) { particle.color = Color::red; });
    const Ref<Material> material = New<Material>(*FullScreen("uniform vec4 _VertColor;", "color = _VertColor;"));
    particle.GetComponent<Renderer>()->SetSharedMaterial(material.Get());
    particle.sceneObject->SetActive(true);
    Frame::Run();
    EXPECT_EQ(ScreenPixel(16, 16), (Color32{255, 0, 0, 255}));
}

TEST_F(ParticleTest, EmittersAndTheirMesh) {
    std::vector<float> numbers;
    for (int i = 0; i < 1024; ++i) numbers.push_back(GPUParticleCore::GetRandomNumb());
    // The numbers repeat after 512, so the halves match wherever in the sequence the first call
    // falls.
    EXPECT_TRUE(std::equal(numbers.begin(), numbers.begin() + 512, numbers.begin() + 512));
    EXPECT_TRUE(std::ranges::all_of(numbers, [](float number) { return number > 0 && number < 1; }));
    Vector3 position;
    Matrix4x4 rotation;
    for (int i = 0; i < 50; ++i) {
        ShapEmitter::GetEmitterDir(ShapType::HemiSphere, 3, 0, position, rotation);
        EXPECT_TRUE(position.y >= 0 && position.Magnitude() <= 3);
        ShapEmitter::GetEmitterDir(ShapType::Circle, 3, 0, position, rotation);
        EXPECT_NEAR(position.Magnitude(), 3, 1e-4f);
        // The forward axis points from the centre out through the position.
        EXPECT_LT(Maths::Distance(rotation.MultiplyVector(Vector3::forward) * 3, position), 1e-3f);
        ShapEmitter::GetEmitterDir(ShapType::Cone, 3, 30, position, rotation);
        EXPECT_LE(Maths::Angle(rotation.MultiplyVector(Vector3::up), Vector3::up), 30.01f);
        EXPECT_EQ(position.y, 0);
        ShapEmitter::GetEmitterDir(ShapType::Edge, 3, 0, position, rotation);
        EXPECT_LE(std::abs(position.x), 3);
    }
    const Ref<Mesh> mesh = ShapEmitter::CreateParticleMesh(ParticleMeshTopologyType::Qual, 3);
    // Each of the 3 quads has 4 vertices and two triangles: 3 * 4 = 12 and 3 * 6 = 18.
    EXPECT_EQ(mesh->GetVertexCount(), 12);
    EXPECT_EQ(mesh->GetIndexCount(0), 18u);
}

} // namespace SrpEngine::Particle
