/*
 * Gives water a mirror picture if its renderer and material can take one. OnStart fills `glass`
 * only when all checks pass, and OnLateFrame does nothing without it, then decides each frame
 * whether the picture is shown. World waters share `count`, which OnStart raises and OnDestroy
 * lowers.
 */
#include "render/features/mirrors/WaterReflection.h"

#include "core/files/PathUtilities.h"
#include "engine/graphics/renderers/Renderer.h"
#include "engine/platform/Debug.h"
#include "render/pipeline/cameras/Cameras.h"

namespace Client {

static const PropertyName ownTexture("_WaterRefelctionTexture");

ENGINE_DESCRIBE(WaterReflection) {
    type.Field("clipOffset", &WaterReflection::clipOffset)
        .Field("isUiScene", &WaterReflection::isUiScene)
        .Field("removeDistance", &WaterReflection::removeDistance);
}

void WaterReflection::OnStart() {
    const std::string path = PathUtilities::GetHierarchyName(*transform);
    auto* renderer = GetComponent<Renderer>();
    if (!renderer) return Debug::LogError("[WaterReflection] 附着物体不包含Renderer！于物体" + path + "！");
    if (!renderer->GetSharedMaterial()) return Debug::LogError("[WaterReflection] 请提供材质球！于物体" + path + "！");
    if (!renderer->GetSharedMaterial()->HasProperty(ownTexture))
        return Debug::LogError("[WaterReflection] 请在水的shader提供_WaterRefelctionTexture贴图属性！于物体" + path);
    // With five counted, a further world water leaves here with no glass; waters with `isUiScene`
    // neither count nor are limited.
    if (!isUiScene && count == maxCount) return;
    isCounted = !isUiScene;
    count += isCounted;
    glass = {renderer, ownTexture, RenderTextureFormat::RGB565};
    reflection->SetPlane(*transform, clipOffset, Vector3::up);
}

void WaterReflection::OnDestroy() {
    // The exchange clears the flag, so a water gives back its place once, and an uncounted one
    // subtracts 0.
    count -= std::exchange(isCounted, false);
    MirrorSurface::OnDestroy();
}

void WaterReflection::OnLateFrame() {
    const Camera* camera = SrpEngine::Cameras::GetMainCamera();
    if (!glass || (!camera && !isUiScene)) return;
    if (isUiScene)
        SetShown(true, CameraTagFlag::UISceneCamera, FeaturesName::UiReflection);
    else
        SetShown(removeDistance <= 0 || (IsNear(*camera) && IsInView(*camera)), CameraTagFlag::MainCamera, FeaturesName::WaterReflection);
}

// Height is left out: with a `removeDistance` of 60, a gap of 36 in x and 48 in z is exactly 60
// and still near.
bool WaterReflection::IsNear(const Camera& camera) const {
    const Vector3 gap = GetGap(camera);
    return std::hypot(gap.x, gap.z) <= removeDistance;
}

} // namespace Client
