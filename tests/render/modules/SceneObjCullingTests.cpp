/*
 * Checks that bounds registered with the culling are told when cameras stop or start seeing them.
 * Make() ties a name to the callback, which writes to the log; After() empties the log and runs
 * frames, so a text holds just the changes of those frames.
 */
#include "render/modules/ModuleTest.h"
#include "render/modules/SrpSceneObj.h"

namespace SrpEngine::Modules {

// Things of which the camera sees some.
struct SceneObjCullingTest : ModuleTest {
    std::unique_ptr<SrpSceneObj> Make(const std::string& name, const Vector3& center) {
        auto made = std::make_unique<SrpSceneObj>(center, Vector3::one);
        // Set before Enable(), so that no change is missed.
        made->visibleChangedCallBack = [this, name](bool isVisible) { log += name + (isVisible ? "+ " : "- "); };
        made->Enable();
        return made;
    }
};

TEST_F(SceneObjCullingTest, TheyHearWhenTheyLeaveTheViewAndComeBack) {
    // Things count as visible until told otherwise, so at first just the one behind is heard. The
    // edge stays in view whichever way the camera looks and is never told anything.
    const auto ahead = Make("ahead", {0, 0, 10}), edge = Make("edge", {0, 0, -0.5f}), behind = Make("behind", {0, 0, -10});
    EXPECT_EQ(After(3), "behind- ");
    camera.transform->SetForward(Vector3::back);
    EXPECT_EQ(After(3), "ahead- behind+ ");
    ahead->UpdateCenter({0, 0, -20});
    EXPECT_EQ(After(3), "ahead+ ");
    ahead->Disable();
    // A move while disabled is noticed after Enable().
    ahead->UpdateCenter({0, 0, 20});
    EXPECT_EQ(After(3), "");
    ahead->Enable();
    EXPECT_EQ(After(3), "ahead- ");
    Camera& second = MakeCameraFor("Untagged", 0, {0, 0, 5}, {0, 0, 10});
    EXPECT_EQ(After(3), "ahead+ ") << "for another camera";
    second.SetEnabled(false);
    EXPECT_EQ(After(3), "ahead- ");
    // Without culling, what was hidden is told that it is visible.
    asset->modulesSetting->sceneObjBoundsCullingSetting.useBoundsCulling = false;
    EXPECT_EQ(After(3), "ahead+ ");
}

TEST_F(SceneObjCullingTest, SteadyStepsAllocateNothing) {
    std::vector<std::unique_ptr<SrpSceneObj>> crowd;
    for (int i = 0; i < 1000; ++i) crowd.push_back(Make("", {0, 0, static_cast<float>(i - 500)}));
    After(5);
    EXPECT_EQ(CountAllocationsOf(SceneObjBoundsCullings::Instance(), ProcessStep::CamerRenderEnd), 0u);
}

} // namespace SrpEngine::Modules
