/*
 * Each late frame, places the reflection's plane at this transform and decides by distance and
 * view whether the main camera needs it.
 */
#include "render/features/mirrors/ReflectionCom.h"

#include "render/pipeline/cameras/Cameras.h"

namespace Client {

ENGINE_DESCRIBE(ReflectionCom) {
    type.Field("cullDistance", &ReflectionCom::cullDistance).Field("clipPlaneOffset", &ReflectionCom::clipPlaneOffset);
}

void ReflectionCom::OnLateFrame() {
    const Camera* camera = SrpEngine::Cameras::GetMainCamera();
    if (!camera) return;
    reflection->SetPlane(*transform, clipPlaneOffset);
    // With a `cullDistance` of 0 neither distance nor view is tested. With 1000, a gap of 1200
    // hides it.
    SetShown(cullDistance <= 0 || (GetGap(*camera).Magnitude() <= cullDistance && IsInView(*camera)), CameraTagFlag::MainCamera,
             FeaturesName::SceneReflection);
}

} // namespace Client
