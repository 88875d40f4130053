/*
 * Keeps the registered executers in the order of their adding and passes each step of the frame to
 * them in that order. It holds plain pointers, so an executer must be removed before it is
 * destroyed.
 */
#include "render/pipeline/Executers.h"

#include "engine/platform/Debug.h"

#include <algorithm>

namespace SrpEngine {

ENGINE_DESCRIBE(Executers) {}

void Executers::Add(IExecute& executer, std::string_view name) {
    // Compares addresses, so two objects of one class may both be added. A repeated one keeps its
    // first place.
    if (std::ranges::count(list, &executer, &ExecuterItem::executer))
        return Debug::LogError("[Executers] AddExecuter，不允许重复添加Executer");
    list.push_back({&executer, name});
}

void Executers::RemoveExectuter(const IExecute& executer) {
    std::erase_if(list, [&](const ExecuterItem& item) { return item.executer == &executer; });
}

void Executers::Execute(ProcessStep step, PipelineContext& pipelineContext) {
    for (size_t i = 0; i < list.size(); ++i) {
        const ExecuterItem item = list[i];
        pipelineContext.Run(item.name, Analyze::ProfilingLevel::Level3, [&] { item.executer->Execute(step, pipelineContext); });
    }
}

AttributeFlag Executers::GetAttributeFlag(PipelineContext& pipelineContext) {
    AttributeFlag joined = AttributeFlag::None;
    for (const ExecuterItem& item : list) joined |= item.executer->GetAttributeFlag(pipelineContext);
    return joined;
}

} // namespace SrpEngine
