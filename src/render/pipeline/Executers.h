#pragma once

#include "core/SRPEngine.h"
#include "core/Singleton.h"
#include "render/pipeline/PipelineContext.h"

namespace SrpEngine {

// Engine modules that take part in the frame, and components of scenes behind them. Modules add themselves when they are initialised, which
// the engine does in one fixed order; so that is the order in which they run, whoever touched which first.
class Executers : public Singleton<Executers>, public EngineModule, public IExecute {
    ENGINE_TYPE(Executers, Singleton<Executers>)

public:
    void Dispose() override { list.clear(); }

    template <class T> void AddExecuter(T& executer) { Add(executer, T::StaticType().name); } // not while they run, nor the next one
    void RemoveExectuter(const IExecute& executer);

    void Execute(ProcessStep step, PipelineContext& pipelineContext) override;

private:
    struct ExecuterItem {
        IExecute* executer;
        std::string_view name; // of its section in the profiler
    };
    std::vector<ExecuterItem> list;

    void Add(IExecute& executer, std::string_view name);
};

} // namespace SrpEngine
