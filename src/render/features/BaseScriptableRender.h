#pragma once

#include "engine/scene/ScriptableObject.h"
#include "render/pipeline/Features.h"

namespace SrpEngine {

// A render feature that is an asset, listed in the pipeline's.
class BaseScriptableRender : public ScriptableObject, public IFeature {
    ENGINE_TYPE(BaseScriptableRender, ScriptableObject)

public:
    CameraTagFlag cameraTagFlag = CameraTagFlag::MainCamera;
    PassEvent passEvent = PassEvent::AfterRenderingOpaques;
    bool isExecuteInEditMode = false; // kept: only editors have such cameras
    AttributeFlag attributeFlag = AttributeFlag::None;

    bool isChanged = true;                           // it must be registered again
    bool isDirty = true;                             // what it derives from its fields is old
    void MarkDirty() { isChanged = isDirty = true; } // after a change

    void Startup();
    void Stop();

    AttributeFlag GetAttributeFlag(PipelineContext&) override { return attributeFlag; }

private:
    void OnDisable() override { Stop(); }
};

} // namespace SrpEngine
