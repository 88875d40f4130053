#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/renderers/Renderer.h"
#include "render/modules/MainCameraModule.h"

#include <map>

namespace SrpEngine::Modules {

// Gives solid things of a scene the same sorting order if they have the same shader and keywords. The card then draws them one after the
// other, whatever their materials. This only happens while the pipeline's `useStaticSortingOrder` is on.
class StaticSortingOrders final : public MainCameraModule<StaticSortingOrders, ProcessStep::CameraRenderBegin> {
    ENGINE_TYPE(StaticSortingOrders, Singleton<StaticSortingOrders>)

public:
    void AddRenderer(Renderer& renderer); // does nothing if transparent, without a material, or while the orders are off
    void AddRenderers(const auto& renderers) {
        for (const auto& renderer : renderers)
            if (renderer) AddRenderer(*renderer);
    }
    void RemoveRenderer(Renderer& renderer); // it gets its own order back
    void RemoveRenderers(const auto& renderers) {
        for (const auto& renderer : renderers)
            if (renderer) RemoveRenderer(*renderer);
        ForgetDead();
    }

    int AddMaterial(const Material& material); // the order of all that are drawn like this
    void RemoveMaterial(const Material* material) {
        if (material) orderOfMaterial.erase(material->GetInstanceID());
    }
    void EnableAllRendererSortingOrder() { SetInForce(true); }
    void DisableAllRendererSortingOrder() { SetInForce(false); }

    void Dispose() override;

private:
    struct RendererItem {
        WeakRef<Renderer> renderer;
        int material; // its id
        int orignalSortingOrder, useSortingOrder;
    };
    using RenderState = std::pair<int, std::vector<std::string>>; // the shader's id, keywords by name

    std::map<int, RendererItem> renderers; // by id
    std::map<int, int> orderOfMaterial;    // by id, so that states are not compared each time
    std::map<RenderState, int> orders;     // for good
    int lastOrder = firstOrder;

    static constexpr int firstOrder = -32767, endOfOrders = -32001; // those of dynamic sorting follow

    void SetInForce(bool isOn);
    void ForgetDead();
    void Work(PipelineContext& pipelineContext) override;
};

} // namespace SrpEngine::Modules
