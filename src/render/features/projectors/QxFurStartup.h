#pragma once

#include "engine/scene/ScriptBehaviour.h"
#include "render/features/projectors/QxRenderObj.h"

namespace Client {

// Lets a camera see fur: fifteen shells, one over the other, of the things on some layers.
class QxFurStartup : public ScriptBehaviour {
    ENGINE_TYPE(QxFurStartup, ScriptBehaviour)

public:
    LayerMask cullingMask;
    SrpEngine::CameraTagFlag cameraTag = SrpEngine::CameraTagFlag::UISceneCamera; // these two count when it is enabled
    PassEvent passEvent = PassEvent::AfterRenderingTransparents;

private:
    const Ref<QxRenderObj> shells = New<QxRenderObj>(cullingMask, 0, 14);

    void OnEnable() override { SrpEngine::Features::Instance().AddFeature(*shells, cameraTag, passEvent); }
    void OnDisable() override { SrpEngine::Features::Instance().RemoveFeature(*shells); }
};

} // namespace Client
