#include "render/features/mirrors/UiMirrorCom.h"

#include "core/files/PathUtilities.h"
#include "engine/graphics/renderers/Renderer.h"
#include "engine/platform/Debug.h"
#include "render/looks/MaterialMgr.h"

namespace Client {

ENGINE_DESCRIBE(UiMirrorCom) { type.Field("cullMask", &UiMirrorCom::cullMask).Field("clipPlaneOffset", &UiMirrorCom::clipPlaneOffset); }

void UiMirrorCom::OnStart() {
    auto* renderer = GetComponentInChildren<Renderer>();
    if (!renderer) return Debug::LogError("[UiMirrorCom] No renderer at " + PathUtilities::GetHierarchyName(*transform));
    material = MaterialMgr::Instance().GetClonedMaterial(renderer);
    reflection->drawTag = SceneParts::Transparent;
    reflection->SetPlane(*transform, clipPlaneOffset);
    OnEnable();
}

void UiMirrorCom::OnEnable() { SetShown(material.Get() != nullptr, CameraTagFlag::UICamera, FeaturesName::UiReflection); }

void UiMirrorCom::OnDestroy() {
    if (material) MaterialMgr::Instance().ResumeSharedMaterials(GetComponentInChildren<Renderer>());
}

std::optional<MirrorSurface::OwnTexture> UiMirrorCom::GetOwnTexture() const {
    return OwnTexture{material.Get(), "_UiReflectTexture", RenderTextureFormat::ARGB4444};
}

} // namespace Client
