/*
 * Registers a feature asset with the shared `Features` under its camera tag and pass event, and
 * takes it off again.
 */
#include "render/features/BaseScriptableRender.h"

namespace SrpEngine {

ENGINE_DESCRIBE(BaseScriptableRender) {
    type.Field("cameraTagFlag", &BaseScriptableRender::cameraTagFlag)
        .Field("passEvent", &BaseScriptableRender::passEvent)
        .Field("isExecuteInEditMode", &BaseScriptableRender::isExecuteInEditMode)
        .Field("attributeFlag", &BaseScriptableRender::attributeFlag);
}

void BaseScriptableRender::Startup() {
    // Drops the entry made under an earlier tag or event, so that a repeated start replaces it.
    Stop();
    Features::Instance().AddFeature(*this, cameraTagFlag, passEvent);
    isChanged = false;
}

void BaseScriptableRender::Stop() { Features::Instance().RemoveFeature(*this); }

} // namespace SrpEngine
