#include "Benchmark.h"
#include "core/maths/BoundsUtility.h"
#include "engine/graphics/Squares.h"
#include "engine/object/maths/Random.h"
#include "render/modules/BoxSizes.h"
#include "render/pipeline/VukRenderPipelineAsset.h"
#include "render/pipeline/cameras/Cameras.h"

#include <thread>

using namespace SrpEngine;

// What the main thread spends in a frame on the sizes of 10,000 boxes round a camera: by a job, against measuring them there.
BENCHMARK("render/sizes", "us") {
    Squares::OpenDevice();
    const auto asset = ScriptableObject::CreateInstance<VukRenderPipelineAsset>();
    Camera& camera = *SceneObject::Make("Camera")->AddComponent<Camera>();
    camera.sceneObject->tag = "MainCamera";
    PipelineContext context(*asset);
    context.AssemblySetting();
    context.SetCamera(&camera);

    std::vector<Bounds> boxes;
    while (boxes.size() < 10000) {
        const auto coordinate = [] { return Random::Range(-200.0f, 200.0f); };
        boxes.push_back({{coordinate(), coordinate() / 10, coordinate()}, Vector3::one});
    }
    Modules::BoxSizes sizes;
    sizes.SetBoxes(boxes, 1);
    std::vector<float> measured(boxes.size());
    const auto measureAll = [&] {
        const Vector3 eye = Cameras::GetCameraPosition();
        for (size_t i = 0; i < boxes.size(); ++i) {
            const auto& [center, extents] = boxes[i];
            measured[i] = (center - eye).SqrMagnitude() <= 25 * 25 ? 1
                          : GeometryUtility::TestPlanesAABB(Cameras::GetFrustumPlanes(), boxes[i])
                              ? Algorithm::SrpBoundsCal::SizeTestInEvalute(eye, camera.fieldOfView, center, extents)
                              : Modules::BoxSizes::outOfView;
        }
    };
    constexpr int rounds = 500;
    double ours = 0, plain = 0;
    for (int i = 0; i < rounds; ++i) {
        Cameras::SetCurrentCamera(context);
        const double start = Benchmark::MicrosecondsSpent();
        sizes.Step({25, 1});
        ours += Benchmark::MicrosecondsSpent() - start;
        std::this_thread::sleep_for(std::chrono::microseconds(500));
        const double again = Benchmark::MicrosecondsSpent();
        measureAll();
        plain += Benchmark::MicrosecondsSpent() - again;
    }
    benchmark.Report(ours / rounds, plain / rounds);
    DestroyNow(camera.sceneObject);
}
