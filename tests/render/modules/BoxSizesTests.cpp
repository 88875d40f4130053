/*
 * Measures how large boxes look from the current camera, through BoxSizes. Look hands the camera's
 * present state to Cameras, which Step works from, so it has to follow a camera move and precede
 * the Step that should notice it. Three tests run without workers, which makes the answer ready
 * within the Step that started the job; the other turns them on and waits instead.
 */
#include "core/maths/BoundsUtility.h"
#include "render/modules/BoxSizes.h"
#include "render/pipeline/cameras/Cameras.h"
#include "support/pictures/Allocations.h"
#include "support/pictures/PipelineTest.h"

namespace SrpEngine::Modules {

struct BoxSizesTest : PipelineTest {
    Camera& camera = MakeCameraFor("MainCamera", 0, {}, {0, 0, 1});
    BoxSizes sizes;

    BoxSizesTest() {
        Jobs::SetWorkers(0); // each job is done as soon as it starts
        Look();
    }
    ~BoxSizesTest() override { Jobs::SetWorkers(2); }

    void Look() {
        PipelineContext context(*asset);
        context.AssemblySetting();
        context.SetCamera(&camera);
        Cameras::SetCurrentCamera(context);
    }
};

TEST_F(BoxSizesTest, BoxesAreNearOutOfViewOrSoLarge) {
    const std::array<Bounds, 4> boxes = {
        {{{0, 0, -5}, {1, 1, 1}}, {{0, 0, -50}, {1, 1, 1}}, {{0, 0, 50}, {1, 2, 1}}, {{0, 0, 0}, {1, 1, 1}}}};
    sizes.SetBoxes(boxes, 7);
    EXPECT_EQ(sizes[2], 7) << "not yet measured";
    sizes.Step({5, 2});
    EXPECT_EQ(sizes[0], 2) << "just near enough, though it lies behind the camera";
    EXPECT_EQ(sizes[1], BoxSizes::outOfView);
    EXPECT_NEAR(sizes[2], 2 / (50 * std::tan(camera.fieldOfView * Maths::degreesToRadians / 2)), 1e-5f);
    // With -1 no distance is near enough, so box 2 is measured; false picks the way that matches
    // CalcBoundsScreenUV exactly.
    sizes.Step({-1, 2, false});
    const Vector2 size = Algorithm::SrpBoundsCal::CalcBoundsScreenUV(boxes[2].center, boxes[2].extents, Cameras::GetVpMatrix());
    EXPECT_EQ(sizes[2], std::max(size.x, size.y));
}

TEST_F(BoxSizesTest, JobsMayBeRare) {
    sizes.SetBoxes(std::array<Bounds, 1>{{{{0, 0, 50}, {1, 1, 1}}}}, 7);
    const BoxSizes::Rule rule{.nearDistance = 5, .nearSize = 1, .framesBetween = 2};
    std::vector<bool> isNew;
    for (int i = 0; i < 9; ++i) {
        // The box is 50 + i away, another distance in each frame, so a job that runs has to change
        // the size.
        camera.transform->SetPosition({0, 0, -static_cast<float>(i)});
        Look();
        const float before = sizes[0];
        sizes.Step(rule);
        isNew.push_back(sizes[0] != before);
    }
    EXPECT_EQ(isNew, (std::vector<bool>{false, false, true, false, false, true, false, false, true}));
}

TEST_F(BoxSizesTest, TheAnswerOfThisFrameCanBeWaitedFor) {
    Jobs::SetWorkers(2);
    sizes.SetBoxes(std::vector<Bounds>(10000, {{0, 0, 50}, {1, 1, 1}}), 7);
    for (int i = 0; i < 20; ++i) {
        // From 48 the box is 2 away and counts as near, with size 1; from 0 it is 50 away and
        // smaller. An answer from the frame before would fail at each step.
        camera.transform->SetPosition({0, 0, i % 2 ? 0.0f : 48.0f});
        Look();
        sizes.Step({.nearDistance = 5, .nearSize = 1, .waits = true});
        EXPECT_EQ(sizes[9999] == 1, i % 2 == 0);
    }
}

TEST_F(BoxSizesTest, SteadyStepsAllocateNothing) {
    sizes.SetBoxes(std::vector<Bounds>(1000, {{0, 0, 50}, {1, 1, 1}}), 7);
    sizes.Step({5, 1});
    const size_t before = CountAllocations();
    for (int i = 0; i < 10; ++i) sizes.Step({5, 1});
    EXPECT_EQ(CountAllocations(), before);
}

} // namespace SrpEngine::Modules
