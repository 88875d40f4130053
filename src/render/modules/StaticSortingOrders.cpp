/*
 * Replaces the sorting order of solid renderers by a number shared by materials with the same
 * shader and keywords. AddRenderer records the former order beside the new one under the
 * renderer's id; RemoveRenderer and SetInForce put it back from there. The number of a state is
 * kept even after its renderers are gone, so a state that is seen again gets the same one.
 */
#include "render/modules/StaticSortingOrders.h"

#include "engine/graphics/RenderQueue.h"
#include "engine/graphics/Shader.h"
#include "render/pipeline/RenderPipelineUtil.h"
#include "render/pipeline/VukRenderPipelineAsset.h"

#include <algorithm>

namespace SrpEngine::Modules {

ENGINE_DESCRIBE(StaticSortingOrders) {}

static bool IsSolid(const Material* material) { return material && material->GetRenderQueue() <= RenderQueue::lastOpaque; }

static bool IsWanted() {
    const VukRenderPipelineAsset* asset = SRPEngine::GetPipelineAsset();
    return asset && asset->optimizeSetting && asset->optimizeSetting->sortSettting.useStaticSortingOrder;
}

void StaticSortingOrders::AddRenderer(Renderer& renderer) {
    const Material* material = renderer.GetSharedMaterial();
    if (!IsWanted() || !IsSolid(material)) return;
    const auto [added, isNew] = renderers.try_emplace(renderer.GetInstanceID());
    // A second call must not go on: it would record the shared number as the renderer's own order,
    // which would then be lost.
    if (!isNew) return;
    added->second = {&renderer, material->GetInstanceID(), renderer.sortingOrder, AddMaterial(*material)};
    renderer.sortingOrder = added->second.useSortingOrder;
}

void StaticSortingOrders::RemoveRenderer(Renderer& renderer) {
    const auto removed = renderers.extract(renderer.GetInstanceID());
    if (!removed) return;
    // Uses the id recorded by AddRenderer, as the renderer may have another material by now.
    orderOfMaterial.erase(removed.mapped().material);
    renderer.sortingOrder = removed.mapped().orignalSortingOrder;
}

int StaticSortingOrders::AddMaterial(const Material& material) {
    const auto [known, isNew] = orderOfMaterial.try_emplace(material.GetInstanceID());
    if (!isNew) return known->second;
    RenderState state{material.GetShader() ? material.GetShader()->GetInstanceID() : 0, material.GetShaderKeywords()};
    // The same keywords in another order are the same state, so they are sorted before the lookup.
    std::ranges::sort(state.second);
    const auto [order, isNewState] = orders.try_emplace(std::move(state));
    // The first state gets -32766. After -32002 comes -32767, and then the numbers repeat, so that
    // they stay out of the range from `endOfOrders` on.
    if (isNewState) order->second = lastOrder = lastOrder + 1 == endOfOrders ? firstOrder : lastOrder + 1;
    return known->second = order->second;
}

void StaticSortingOrders::SetInForce(bool isOn) {
    for (auto& [id, item] : renderers)
        if (item.renderer) item.renderer->sortingOrder = isOn ? item.useSortingOrder : item.orignalSortingOrder;
}

void StaticSortingOrders::ForgetDead() {
    std::erase_if(renderers, [](const auto& entry) { return !entry.second.renderer; });
}

void StaticSortingOrders::Dispose() {
    MainCameraModule::Dispose();
    ForgetDead();
}

void StaticSortingOrders::Work(PipelineContext& pipelineContext) {
    SortSettting& setting = pipelineContext.optimize->sortSettting;
    if (std::exchange(setting.isDirty, false)) SetInForce(setting.useStaticSortingOrder);
}

} // namespace SrpEngine::Modules
