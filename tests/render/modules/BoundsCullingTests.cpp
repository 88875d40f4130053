/*
 * Checks that observers hear when their box starts or stops mattering to the main camera. The
 * fixture registers boxes with the shared BoundsCullings, whose calls write a sign per box into
 * the log that After returns once some frames have run. The last test asks CPUCullingUtility's
 * size tests directly, at the limit and just under it.
 */
#include "render/modules/BoundsCullings.h"
#include "render/modules/CPUCullingUtility.h"
#include "render/modules/ModuleTest.h"

namespace SrpEngine::Modules {

// Boxes at several distances, which matter within 10 units, and beyond if they take more than a tenth of the view's height.
struct BoundsCullingTest : ModuleTest, IBoundsCullingObserver {
    BoundsCullings& cullings = BoundsCullings::Instance();
    std::vector<int> indices;

    ~BoundsCullingTest() override {
        // The instance outlives the test, so boxes left in it would go on calling an observer that
        // is gone.
        for (const int index : indices) cullings.RemoveCullingBounds(index);
    }
    static BoundsCullings::Box Box(float z, float size = 1) { return {{{0, 0, z}, {0.1f, size, 0}}, 10, 0.1f}; }
    int Add(float z, float size, bool isActive = true) {
        indices.push_back(cullings.AddCullingBounds(Box(z, size), *this, static_cast<int>(indices.size()), isActive));
        return indices.back();
    }
    int OnCullingInvoke(bool active, int param) override {
        // The log stays empty while nobody is called; the first call pads it, so a box that heard
        // nothing shows as a space.
        log.resize(indices.size(), ' ');
        log[static_cast<size_t>(param)] = active ? '+' : '-';
        return 0;
    }
};

TEST_F(BoundsCullingTest, WhatIsNearOrLooksLargeMatters) {
    camera.fieldOfView = 90; // so that half the view's height is the distance
    const int near = Add(-9, 0);
    Add(20, 1.9f);
    Add(-20, 2.1f);
    Add(11, 0, false);
    EXPECT_EQ(After(1), "+++-"); // each hears how it begins
    EXPECT_EQ(After(2), " -  ");
    cullings.UpdateCullingBounds(near, Box(-11, 0));
    camera.transform->SetPosition({0, 0, 5});
    // Distances from z = 5 are 16, 15, 25 and 6: 1.9 / 15 is over a tenth, 2.1 / 25 is under it,
    // and 6 is within 10.
    EXPECT_EQ(After(2), "-+-+");
    Cameras::SetCameraCullingPosition({0, 0, -11}, true);
    EXPECT_EQ(After(2), "+-+-");
    Cameras::SetCameraCullingPosition({}, false);
    asset->modulesSetting->boundsCPUCulling.useBoundsCpuCulling = false;
    EXPECT_EQ(After(3), "");
}

TEST_F(BoundsCullingTest, SteadyStepsAllocateNothing) {
    for (int i = 0; i < 1000; ++i) Add(static_cast<float>(i), 1);
    After(5);
    EXPECT_EQ(CountAllocationsOf(cullings, ProcessStep::CamerRenderEnd), 0u);
}

TEST(CPUCullingUtility, WhatIsAsLargeAsTheLimitIsTooSmall) {
    using Culling::CPUCullingUtility;
    const auto projection = Matrix4x4::Perspective(90, 1, 0.1f, 100);
    const Bounds box{{0, 0, -11}, {5, 2.5f, 1}}, beside{{100, 0, -10}, Vector3::one * 0.01f};
    // Both ways give 5 / 10 = 0.5, which has to exceed the limit: here the near face is 10 away,
    // in SizeTestInEvalute the centre.
    EXPECT_FALSE(CPUCullingUtility::SizeTest(box, projection, 0.5f));
    EXPECT_TRUE(CPUCullingUtility::SizeTest(box, projection, 0.49f));
    EXPECT_FALSE(CPUCullingUtility::SizeTest(beside, projection, 0.01f));
    EXPECT_FALSE(CPUCullingUtility::SizeTestInEvalute({0, 0, -21}, 90, box, 0.5f));
    EXPECT_TRUE(CPUCullingUtility::SizeTestInEvalute({0, 0, -21}, 90, box, 0.49f));
    EXPECT_TRUE(CPUCullingUtility::SizeTestInEvalute(box.center, 90, box, 1000));
}

} // namespace SrpEngine::Modules
