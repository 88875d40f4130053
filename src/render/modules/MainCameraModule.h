#pragma once

#include "core/Singleton.h"
#include "render/pipeline/Executers.h"

namespace SrpEngine::Modules {

// A module `M` that works once in each frame, at one step of the main camera's picture.
template <class M, ProcessStep workStep> class MainCameraModule : public Singleton<M>, public EngineModule, public IExecute {
public:
    void Initialize() override {
        if (!std::exchange(isInitialized, true)) Executers::Instance().AddExecuter(static_cast<M&>(*this));
    }
    void Dispose() override {
        isInitialized = false;
        Executers::Instance().RemoveExectuter(*this);
    }
    void Execute(ProcessStep step, PipelineContext& pipelineContext) final {
        if (step == workStep && pipelineContext.IsMainCamera()) Work(pipelineContext);
    }

private:
    bool isInitialized = false;

    virtual void Work(PipelineContext& pipelineContext) = 0;
};

} // namespace SrpEngine::Modules
