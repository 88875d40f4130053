#pragma once

#include "core/SRPEngine.h"
#include "core/Singleton.h"
#include "render/pipeline/PipelineContext.h"

namespace SrpEngine {

// Runs the engine's modules at each step of a frame, then components of scenes. Modules add themselves when they are initialised. The
// engine does that in a fixed order, so they always run in the same order.
class Executers : public Singleton<Executers>, public EngineModule, public IExecute {
    ENGINE_TYPE(Executers, Singleton<Executers>)

public:
    void Dispose() override { list.clear(); }

    template <class T> void AddExecuter(T& executer) { Add(executer, T::StaticType().name); } // don't call these two while executers run
    void RemoveExectuter(const IExecute& executer);

    void Execute(ProcessStep step, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) override;

private:
    struct ExecuterItem {
        IExecute* executer;
        std::string_view name; // of its section in the profiler
    };
    std::vector<ExecuterItem> list;

    void Add(IExecute& executer, std::string_view name);
};

} // namespace SrpEngine
