#include "render/modules/pvs/PVSRenderer.h"

#include "render/modules/LayerBits.h"

namespace SrpEngine::PVS {

void BaseSRPSceneObject::UpdateVisible() {
    const bool isNow = !isSizeCulled && !isOcclusionCulled;
    if (std::exchange(isVisible, isNow) != isNow) UpdateActive();
}

void BaseSRPSceneObject::UpdateActive() {
    if (go) go->SetActive(isVisible);
}

SRPMeshSceneObject::SRPMeshSceneObject(SceneObject& go)
    : BaseSRPSceneObject(&go), renderer(go.GetComponent<MeshRenderer>()), originalLayerMask(renderer ? renderer->renderingLayerMask : 0) {}

void SRPMeshSceneObject::UpdateActive() {
    if (!renderer) return;
    Modules::LayerBits::Set(*renderer, Modules::LayerBits::ofCameras, isVisible ? originalLayerMask : 0);
    renderer->forceRenderingOff = !isVisible;
}

} // namespace SrpEngine::PVS
