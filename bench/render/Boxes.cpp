#include "Benchmark.h"
#include "engine/graphics/Squares.h"
#include "engine/object/maths/Random.h"
#include "render/modules/SrpSceneObj.h"
#include "render/pipeline/VukRenderPipelineAsset.h"
#include "render/pipeline/cameras/Cameras.h"

#include <thread>

using namespace SrpEngine;
using Modules::SceneObjBoundsCullings;
using Modules::SrpSceneObj;

// What the main thread spends in a frame on 10,000 boxes round a camera: by a job, against a test of each.
BENCHMARK("render/boxes", "us") {
    Squares::OpenDevice();
    const auto asset = ScriptableObject::CreateInstance<VukRenderPipelineAsset>();
    Camera& camera = *SceneObject::Make("Camera")->AddComponent<Camera>();
    camera.sceneObject->tag = "MainCamera";
    PipelineContext context(*asset);
    context.AssemblySetting();
    context.SetCamera(&camera);
    Cameras::SetCurrentCamera(context);

    int changes = 0;
    std::vector<std::unique_ptr<SrpSceneObj>> objects;
    std::vector<Bounds> boxes;
    std::vector<bool> areSeen(10000, true);
    while (boxes.size() < areSeen.size()) {
        const auto coordinate = [] { return Random::Range(-200.0f, 200.0f); };
        boxes.push_back({{coordinate(), coordinate() / 10, coordinate()}, Vector3::one});
        objects.push_back(std::make_unique<SrpSceneObj>(boxes.back().center, boxes.back().extents));
        objects.back()->visibleChangedCallBack = [&](bool) { ++changes; };
        objects.back()->Enable();
    }
    auto& cullings = SceneObjBoundsCullings::Instance();
    const auto testAll = [&] {
        for (size_t i = 0; i < boxes.size(); ++i) {
            const bool isSeen = GeometryUtility::TestPlanesAABB(Cameras::GetFrustumPlanes(), boxes[i]);
            if (areSeen[i] != isSeen) areSeen[i] = isSeen, ++changes;
        }
    };
    constexpr int rounds = 500;
    double ours = 0, plain = 0;
    for (int i = 0; i < rounds; ++i) {
        const double start = Benchmark::MicrosecondsSpent();
        cullings.Execute(ProcessStep::CamerRenderEnd, context);
        ours += Benchmark::MicrosecondsSpent() - start;
        while (!cullings.IsJobsCompleted()) std::this_thread::sleep_for(std::chrono::microseconds(100));
        const double again = Benchmark::MicrosecondsSpent();
        testAll();
        plain += Benchmark::MicrosecondsSpent() - again;
    }
    benchmark.Report(ours / rounds, plain / rounds);
    cullings.Dispose();
    DestroyNow(camera.sceneObject);
}
