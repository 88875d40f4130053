#pragma once

#include "engine/graphics/renderers/Renderer.h"
#include "render/modules/MainCameraModule.h"
#include "render/modules/SlotList.h"
#include "render/pipeline/passes/ShaderConstants.h"
#include "render/pipeline/settings/ModulesSetting.h"

#include <unordered_map>

namespace SrpEngine::Modules {

// Transparent things far from the camera's focus share one sorting order with all that have a material of the same name, which joins their
// draws. Near ones keep their own.
class DynamicSortingOrders final : public MainCameraModule<DynamicSortingOrders, ProcessStep::CameraRenderBegin> {
    ENGINE_TYPE(DynamicSortingOrders, Singleton<DynamicSortingOrders>)

public:
    using SortingAssetType = DynamicSortingOptimizeItem::SortingAssetType;

    void AddRenderer(Renderer* renderer, SortingAssetType assetType); // with a material
    void RemoveRenderer(const Renderer* renderer, bool isResumeSortingOrder);
    void DisableSortingOrder(); // all have their own orders again

    void Dispose() override; // forgets all of them

private:
    struct RendererItem {
        WeakRef<Renderer> renderer;
        int id = 0;
        int orignalSotringOrder = 0, useSortingOrder = 0;
        SortingAssetType assetType = {};
    };
    SlotList<RendererItem> renderers;
    std::unordered_map<int, int> slots;                  // by the renderer's instance id
    std::unordered_map<std::string, int> offsetOrderDic; // by the material's name
    int lastOrder = SortingOrderRange::DynamicSortingOrderRange.first;

    int GetSharedOrder(const std::string& materialName);
    void Update(int slot, const DynamicSortingOrderSetting& setting);
    void Work(PipelineContext& pipelineContext) override;
};

} // namespace SrpEngine::Modules
