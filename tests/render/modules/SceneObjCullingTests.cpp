#include "render/modules/SrpSceneObj.h"
#include "render/pipeline/cameras/Cameras.h"
#include "support/pictures/Allocations.h"
#include "support/pictures/PipelineTest.h"

namespace SrpEngine::Modules {

// A camera that looks along the z axis, and things of which it sees some.
struct SceneObjCullingTest : PipelineTest {
    Camera& camera = MakeCameraFor("MainCamera", 0, {}, {0, 0, 1});
    std::string log;

    SceneObjCullingTest() {
        Jobs::SetWorkers(0);
        asset->modulesSetting = ScriptableObject::CreateInstance<ModulesSetting>();
        SceneObjBoundsCullings::Instance().Initialize();
    }
    ~SceneObjCullingTest() override {
        SceneObjBoundsCullings::Instance().Dispose();
        Jobs::SetWorkers(2);
    }

    std::unique_ptr<SrpSceneObj> Make(const std::string& name, const Vector3& center) {
        auto made = std::make_unique<SrpSceneObj>(center, Vector3::one);
        made->visibleChangedCallBack = [this, name](bool isVisible) { log += name + (isVisible ? "+ " : "- "); };
        made->Enable();
        return made;
    }
    std::string After(int frames) {
        log.clear();
        for (int i = 0; i < frames; ++i) Frame::Run();
        return log;
    }
};

TEST_F(SceneObjCullingTest, TheyHearWhenTheyLeaveTheViewAndComeBack) {
    const auto ahead = Make("ahead", {0, 0, 10}), edge = Make("edge", {0, 0, -0.5f}), behind = Make("behind", {0, 0, -10});
    EXPECT_EQ(After(3), "behind- ");
    camera.transform->SetForward(Vector3::back);
    EXPECT_EQ(After(3), "ahead- behind+ ");
    ahead->UpdateCenter({0, 0, -20});
    EXPECT_EQ(After(3), "ahead+ ");
    ahead->Disable();
    ahead->UpdateCenter({0, 0, 20});
    EXPECT_EQ(After(3), "");
    ahead->Enable();
    EXPECT_EQ(After(3), "ahead- ");
    asset->modulesSetting->sceneObjBoundsCullingSetting.useBoundsCulling = false;
    EXPECT_EQ(After(3), "ahead+ ");
}

TEST_F(SceneObjCullingTest, SteadyStepsAllocateNothing) {
    std::vector<std::unique_ptr<SrpSceneObj>> crowd;
    for (int i = 0; i < 1000; ++i) crowd.push_back(Make("", {0, 0, static_cast<float>(i - 500)}));
    After(5);
    PipelineContext context(*asset);
    context.AssemblySetting();
    context.SetCamera(&camera);
    Cameras::SetCurrentCamera(context);
    const size_t before = CountAllocations();
    for (int i = 0; i < 10; ++i) SceneObjBoundsCullings::Instance().Execute(ProcessStep::CamerRenderEnd, context);
    EXPECT_EQ(CountAllocations(), before);
}

} // namespace SrpEngine::Modules
