/*
 * Times two ways of getting sizes for the same boxes, one after the other in each round: the
 * module's step, and a plain loop that tests and measures on the spot. The camera is made current
 * anew at the top of each round, outside both timed spans. The report gets the mean of each.
 */
#include "Benchmark.h"
#include "core/maths/BoundsUtility.h"
#include "engine/graphics/Squares.h"
#include "render/ManyBoxes.h"
#include "render/modules/BoxSizes.h"

#include <thread>

using namespace SrpEngine;

// What the main thread spends in a frame on the sizes of 10,000 boxes round a camera: by a job, against measuring them there.
BENCHMARK("render/sizes", "us") {
    Squares::OpenDevice();
    ManyBoxes many;
    const std::vector<Bounds>& boxes = many.boxes;
    Modules::BoxSizes sizes;
    sizes.SetBoxes(boxes, 1);
    std::vector<float> measured(boxes.size());
    const auto measureAll = [&] {
        const Vector3 eye = Cameras::GetCameraPosition();
        for (size_t i = 0; i < boxes.size(); ++i) {
            const auto& [center, extents] = boxes[i];
            // Squares are compared to save a root. A box whose centre is at most 25 away gets 1 at
            // once, even behind the camera; the others are measured only if they touch the
            // frustum.
            measured[i] = (center - eye).SqrMagnitude() <= 25 * 25 ? 1
                          : GeometryUtility::TestPlanesAABB(Cameras::GetFrustumPlanes(), boxes[i])
                              ? Algorithm::SrpBoundsCal::SizeTestInEvalute(eye, many.camera.fieldOfView, center, extents)
                              : Modules::BoxSizes::outOfView;
        }
    };
    constexpr int rounds = 500;
    double ours = 0, plain = 0;
    for (int i = 0; i < rounds; ++i) {
        Cameras::SetCurrentCamera(many.context);
        const double start = Benchmark::MicrosecondsSpent();
        sizes.Step({25, 1});
        ours += Benchmark::MicrosecondsSpent() - start;
        // Counts for neither side, and gives the job time to finish before the plain loop is
        // timed.
        std::this_thread::sleep_for(std::chrono::microseconds(500));
        const double again = Benchmark::MicrosecondsSpent();
        measureAll();
        plain += Benchmark::MicrosecondsSpent() - again;
    }
    benchmark.Report(ours / rounds, plain / rounds);
}
