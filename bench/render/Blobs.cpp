/*
 * Compares two ways to draw round shadows under 100 moving things: the SimpleShadow component, and
 * a quad with its own MeshRenderer that is placed by hand. Each way has a Crowd whose root is
 * inactive except while Measure runs it, so the crowds never share a frame. A third, empty crowd
 * gives the cost of a bare frame, which is subtracted from both. The medians of nine rounds are
 * reported.
 */
#include "Benchmark.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Squares.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/physics/Physics.h"
#include "engine/physics/colliders/BoxCollider.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneManager.h"
#include "render/pipeline/VukRenderPipelineAsset.h"
#include "world/looks/SimpleShadow.h"

#include <algorithm>

using namespace SrpEngine;

namespace {

// 100 things, or none, that rise and fall over a lawn, seen from above.
struct Crowd {
    const Ref<SceneObject> root = SceneObject::Make("Crowd");
    std::vector<Transform*> things;
    int frame = 0;

    explicit Crowd(size_t count) {
        root->SetActive(false);
        while (things.size() < count) things.push_back(SceneObject::Make("Thing", root->transform)->transform);
    }
    // Ten things to a row, one unit apart: thing 37 stands at x 7, z 3. The height swings between
    // 0 and 2, and the index shifts the phase so that neighbours differ.
    Vector3 Next(size_t i) const {
        return {static_cast<float>(i % 10), 1 + std::sin(static_cast<float>(frame + static_cast<int>(i)) * 0.1f),
                static_cast<float>(i / 10)};
    }
    void Move() {
        ++frame;
        for (size_t i = 0; i < things.size(); ++i) things[i]->SetPosition(Next(i));
    }
    // A frame of it alone.
    template <class F> double Measure(F&& move) {
        constexpr int frames = 100;
        root->SetActive(true);
        // These frames are not timed, so that what follows from switching the crowd on stays out
        // of the mean.
        for (int i = 0; i < 5; ++i) move(), Frame::Run();
        const double start = Benchmark::MicrosecondsSpent();
        for (int i = 0; i < frames; ++i) move(), Frame::Run();
        const double time = (Benchmark::MicrosecondsSpent() - start) / frames;
        root->SetActive(false);
        return time;
    }
};

} // namespace

// The time that 100 moving blobs add to a frame: in one mesh, against a renderer for each. The engine joins those renderers into one draw
// by itself, and both ways need a ray for each blob to find the ground.
BENCHMARK("render/blobs", "us") {
    Squares::OpenDevice();
    const Ref<Material> material = Squares::MakeMaterials().front();
    material->SetRenderQueue(3000); // as all that lets the ground show through
    Screen::SetResolution(64, 64);
    Device::Present();
    const auto asset = ScriptableObject::CreateInstance<VukRenderPipelineAsset>();
    asset->shadow.isSupportShadow = false;
    GraphicsSettings::SetRenderPipelineAsset(asset.Get());
    SRPEngine::StartUpEngine();
    Frame::Clear();
    Frame::AddSceneSteps();
    Graphics::AddFrameSteps();
    Camera& camera = *SceneObject::Make("Camera")->AddComponent<Camera>();
    camera.sceneObject->tag = "MainCamera";
    camera.transform->SetPosition({5, 15, 5});
    camera.transform->SetForward(Vector3::down);
    // Gives the rays something to hit. At 50 units a side it reaches well beyond the 10 by 10 grid
    // of things.
    SceneObject::Make("Lawn")->AddComponent<BoxCollider>()->SetSize({50, 0.1f, 50});

    Crowd ours(100), plain(100), nobody(0);
    for (Transform* thing : ours.things) thing->sceneObject->AddComponent<Kestrom::SimpleShadow>()->SetShadowMaterial(material.Get());
    const Ref<Mesh> quad = New<Mesh>();
    // Lies flat in the x-z plane, one unit wide, so the scale set below is the blob's width.
    quad->SetVertices(std::array<Vector3, 4>{{{-0.5f, 0, 0.5f}, {0.5f, 0, 0.5f}, {-0.5f, 0, -0.5f}, {0.5f, 0, -0.5f}}});
    quad->SetTriangles(std::array{0, 1, 2, 2, 1, 3});
    for (Transform* thing : plain.things) {
        thing->sceneObject->AddComponent<MeshFilter>()->SetSharedMesh(quad.Get());
        thing->sceneObject->AddComponent<MeshRenderer>()->SetSharedMaterial(material.Get());
    }
    // The things of this crowd are the blobs themselves. Next only tells where the thing casting
    // the shadow would be, and the ray from far above it finds the ground.
    const auto moveBlobs = [&] {
        ++plain.frame;
        for (size_t i = 0; i < plain.things.size(); ++i) {
            const Vector3 place = plain.Next(i);
            RaycastHit hit;
            Physics::Raycast({place + Vector3::up * 10000, Vector3::down}, hit);
            // The blob shrinks as its thing rises: 0.5 wide at the ground, 0.25 at a height of 1.
            const float scale = 0.5f / (place.y - hit.point.y + 1);
            // Lifted a little, so that the blob does not lie in the same plane as the ground.
            plain.things[i]->SetPosition({place.x, hit.point.y + 0.01f, place.z});
            plain.things[i]->SetLocalScale({scale, scale, scale});
        }
    };
    std::vector<double> ourTimes, plainTimes;
    for (int round = 0; round < 9; ++round) {
        // The empty frame is measured anew in each round, so a machine that slows down for a while
        // affects all three measurements of that round alike.
        const double empty = nobody.Measure([] {});
        ourTimes.push_back(ours.Measure([&] { ours.Move(); }) - empty);
        plainTimes.push_back(plain.Measure(moveBlobs) - empty);
    }
    std::ranges::sort(ourTimes);
    std::ranges::sort(plainTimes);
    // Index 4 of nine sorted values is the median, which a few disturbed rounds cannot move far.
    benchmark.Report(ourTimes[4], plainTimes[4]);
    SRPEngine::DisposeEngine();
    GraphicsSettings::SetRenderPipelineAsset(nullptr);
    SceneManager::UnloadAll();
    Frame::Run();
    Frame::Clear();
}
