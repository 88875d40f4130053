/*
 * Combines two reasons for switching a thing off, its size and the walls, and acts only when the
 * combined result changes. Plain objects are deactivated, while meshes enter a shared list that
 * `ChooseAll` turns into choices for the cameras.
 */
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

SRPMeshSceneObject::SRPMeshSceneObject(SceneObject& go) : BaseSRPSceneObject(&go), renderer(go.GetComponent<MeshRenderer>()) {}

void SRPMeshSceneObject::UpdateActive() {
    // Erasing first keeps each mesh in the list at most once.
    std::erase(leftOut, this);
    if (!isVisible) leftOut.push_back(this);
}

void SRPMeshSceneObject::ChooseAll(ViewChoices& choices) {
    using Modules::LayerBits;
    // The reason is read here and not when the mesh was listed, because it can change from hidden
    // to too small without another `UpdateActive`.
    for (const SRPMeshSceneObject* object : leftOut)
        if (object->renderer && object->renderer->GetEnabled() && object->go && object->go->IsActiveInHierarchy())
            LayerBits::LeaveOut(choices.For(*object->renderer), object->IsSizeCulled() ? RenderingLayerMask{~0u} : LayerBits::ofCameras);
}

} // namespace SrpEngine::PVS
