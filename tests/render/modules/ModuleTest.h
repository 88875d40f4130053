#pragma once

#include "engine/jobs/Jobs.h"
#include "render/pipeline/Executers.h"
#include "render/pipeline/cameras/Cameras.h"
#include "support/pictures/Allocations.h"
#include "support/pictures/PipelineTest.h"

namespace SrpEngine::Modules {

// Keeps what was decided about the main camera's last picture.
class DecisionLog final : public Sys::Object, public IExecute {
    ENGINE_TYPE(DecisionLog, Sys::Object)

public:
    ViewChoices choices;

    DecisionLog() { Executers::Instance().AddExecuter(*this); }
    ~DecisionLog() override { Executers::Instance().RemoveExectuter(*this); }
    void Execute(ProcessStep step, PipelineContext& pipelineContext) override {
        if (step == ProcessStep::CamerRenderEnd && pipelineContext.IsMainCamera()) choices = pipelineContext.choices;
    }
};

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
    const Ref<DecisionLog> decisions = New<DecisionLog>();

    // The layers in which that picture had a thing.
    uint32_t LayersOf(const Renderer& thing) const { return ViewChoices::LayersOf(thing, decisions->choices.Find(thing)); }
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
        module.Execute(step, context); // makes room in it
        const size_t before = CountAllocations();
        for (int i = 0; i < 10; ++i) module.Execute(step, context);
        return CountAllocations() - before;
    }
};

} // namespace SrpEngine::Modules
