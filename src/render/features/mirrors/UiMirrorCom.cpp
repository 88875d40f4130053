/*
 * Gives a renderer in the object's hierarchy a mirror picture for the interface camera, with the
 * plane taken from the transform once, when the component starts.
 */
#include "render/features/mirrors/UiMirrorCom.h"

#include "core/files/PathUtilities.h"
#include "engine/graphics/renderers/Renderer.h"
#include "engine/platform/Debug.h"

namespace Client {

ENGINE_DESCRIBE(UiMirrorCom) { type.Field("cullMask", &UiMirrorCom::cullMask).Field("clipPlaneOffset", &UiMirrorCom::clipPlaneOffset); }

void UiMirrorCom::OnStart() {
    auto* renderer = GetComponentInChildren<Renderer>();
    if (!renderer) return Debug::LogError("[UiMirrorCom] No renderer at " + PathUtilities::GetHierarchyName(*transform));
    glass = {renderer, "_UiReflectTexture", RenderTextureFormat::ARGB4444};
    reflection->drawTag = SceneParts::Transparent;
    reflection->SetPlane(*transform, clipPlaneOffset);
    OnEnable();
}

// With `glass` still empty this asks for nothing to be shown, so OnStart calls it again after
// filling it.
void UiMirrorCom::OnEnable() { SetShown(glass.has_value(), CameraTagFlag::UICamera, FeaturesName::UiReflection); }

} // namespace Client
