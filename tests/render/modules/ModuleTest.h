#pragma once

#include "engine/jobs/Jobs.h"
#include "render/pipeline/cameras/Cameras.h"
#include "support/pictures/Allocations.h"
#include "support/pictures/PipelineTest.h"

namespace SrpEngine::Modules {

// A camera that looks along the z axis, the modules with settings of their own, and a log of what they tell.
struct ModuleTest : PipelineTest {
    static void SetUpTestSuite();
    ModuleTest() {
        Jobs::SetWorkers(0); // each job is done when the frame ends
        asset->modulesSetting = ScriptableObject::CreateInstance<ModulesSetting>();
        Frame::At(Phase::Frame, "engine modules", &SRPEngine::StepModules);
    }
    ~ModuleTest() override { Jobs::SetWorkers(2); }

    Camera& camera = MakeCameraFor("MainCamera", 0, {}, {0, 0, 1});
    std::string log;

    std::string After(int frames) {
        log.clear();
        for (int i = 0; i < frames; ++i) Frame::Run();
        return log;
    }

    // By the main camera's part of a frame alone.
    size_t CountAllocationsOf(IExecute& module, ProcessStep step) {
        PipelineContext context(*asset);
        context.AssemblySetting();
        context.SetCamera(&camera);
        Cameras::SetCurrentCamera(context);
        module.Execute(step, context);
        const size_t before = CountAllocations();
        for (int i = 0; i < 10; ++i) module.Execute(step, context);
        return CountAllocations() - before;
    }
};

} // namespace SrpEngine::Modules
