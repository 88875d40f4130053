/*
 * Switches registered renderers between their own sorting order and one shared by material name,
 * depending on their distance from the camera's focus. `AddRenderer` records both orders, `Work`
 * updates a limited number of renderers per call, and removal or a switch-off can bring the own
 * order back. `slots` maps instance ids to places in `renderers`, so the two must change together.
 */
#include "render/modules/DynamicSortingOrders.h"

#include "engine/graphics/Material.h"
#include "render/pipeline/cameras/Cameras.h"

#include <algorithm>

namespace SrpEngine::Modules {

ENGINE_DESCRIBE(DynamicSortingOrders) {}

void DynamicSortingOrders::Dispose() {
    MainCameraModule::Dispose();
    // Must come before the list is emptied, as its items hold the orders to restore.
    DisableSortingOrder();
    renderers = {};
    slots.clear();
    offsetOrderDic.clear();
    lastOrder = SortingOrderRange::DynamicSortingOrderRange.first;
}

int DynamicSortingOrders::GetSharedOrder(const std::string& materialName) {
    const auto [found, isNew] = offsetOrderDic.try_emplace(materialName);
    constexpr SortingOrderRange range = SortingOrderRange::DynamicSortingOrderRange;
    // Orders go round within the range. Were it 100 to 103, new names would get 101, 102, 100,
    // 101: `last` itself isn't given out, and after a full round names share orders.
    if (isNew) found->second = lastOrder = lastOrder + 1 < range.last ? lastOrder + 1 : range.first;
    return found->second;
}

void DynamicSortingOrders::AddRenderer(Renderer* renderer, SortingAssetType assetType) {
    const Material* material = renderer ? renderer->GetSharedMaterial() : nullptr;
    // A null renderer gives a null material, so its id isn't asked for. A renderer that is already
    // known keeps the orders first recorded.
    if (!material || slots.contains(renderer->GetInstanceID())) return;
    const int id = renderer->GetInstanceID();
    slots[id] = renderers.Add({renderer, id, renderer->sortingOrder, GetSharedOrder(material->GetName()), assetType});
}

void DynamicSortingOrders::RemoveRenderer(const Renderer* renderer, bool isResumeSortingOrder) {
    const auto found = renderer ? slots.find(renderer->GetInstanceID()) : slots.end();
    if (found == slots.end()) return;
    const RendererItem& item = renderers[found->second];
    if (isResumeSortingOrder && item.renderer) item.renderer->sortingOrder = item.orignalSotringOrder;
    renderers.Remove(found->second);
    slots.erase(found);
}

void DynamicSortingOrders::DisableSortingOrder() {
    renderers.ForAll([this](int slot) {
        const RendererItem& item = renderers[slot];
        if (item.renderer) item.renderer->sortingOrder = item.orignalSotringOrder;
    });
}

void DynamicSortingOrders::Work(PipelineContext& pipelineContext) {
    DynamicSortingOrderSetting& setting = pipelineContext.modulesSetting->dynamicSortingOrderSetting;
    if (std::exchange(setting.isDirty, false) && !setting.useDynaimcSortingOrder) DisableSortingOrder();
    if (!setting.useDynaimcSortingOrder) return;
    constexpr int renderersPerFrame = 51;
    renderers.Walk(renderersPerFrame, [&](int slot) {
        Update(slot, setting);
        return 1;
    });
}

void DynamicSortingOrders::Update(int slot, const DynamicSortingOrderSetting& setting) {
    const RendererItem& item = renderers[slot];
    if (!item.renderer) { // its owner can no longer remove it
        // The renderer is gone, so its id comes from the item, which must be read before `Remove`.
        slots.erase(item.id);
        return renderers.Remove(slot);
    }
    if (item.renderer->forceRenderingOff) return;
    const auto limit = std::ranges::find(setting.sortOptimizes, item.assetType, &DynamicSortingOptimizeItem::assetType);
    const float distance = Maths::Distance(Cameras::GetCameraFocusPosition(), item.renderer->transform->GetPosition());
    // A type without a limit never counts as far. With a limit of 30, a distance of 30 is far and
    // 29.9 is near.
    const bool isFar = limit != setting.sortOptimizes.end() && distance >= static_cast<float>(limit->distance);
    item.renderer->sortingOrder = isFar ? item.useSortingOrder : item.orignalSotringOrder;
}

} // namespace SrpEngine::Modules
