/*
 * Weighs the culling module's share of the main thread against a direct loop that tests each box
 * with the camera's frustum planes. Each round times one Execute call, waits untimed for its jobs
 * to complete, then times the loop over the same boxes.
 */
#include "Benchmark.h"
#include "engine/graphics/Squares.h"
#include "render/ManyBoxes.h"
#include "render/modules/SrpSceneObj.h"

#include <thread>

using namespace SrpEngine;
using Modules::SceneObjBoundsCullings;
using Modules::SrpSceneObj;

// What the main thread spends in a frame on 10,000 boxes round a camera: by a job, against a test of each.
BENCHMARK("render/boxes", "us") {
    Squares::OpenDevice();
    ManyBoxes many;
    const std::vector<Bounds>& boxes = many.boxes;
    int changes = 0;
    std::vector<std::unique_ptr<SrpSceneObj>> objects;
    // Starts as seen, so the first pass counts a change for each box outside the view; later
    // passes count only differences.
    std::vector<bool> areSeen(boxes.size(), true);
    for (const Bounds& box : boxes) {
        objects.push_back(std::make_unique<SrpSceneObj>(box.center, box.extents));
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
        cullings.Execute(ProcessStep::CamerRenderEnd, many.context);
        // The clock stops before the wait, as only the main thread's time counts. The wait keeps
        // one round's jobs from running into the next.
        ours += Benchmark::MicrosecondsSpent() - start;
        while (!cullings.IsJobsCompleted()) std::this_thread::sleep_for(std::chrono::microseconds(100));
        const double again = Benchmark::MicrosecondsSpent();
        testAll();
        plain += Benchmark::MicrosecondsSpent() - again;
    }
    benchmark.Report(ours / rounds, plain / rounds);
    cullings.Dispose();
}
