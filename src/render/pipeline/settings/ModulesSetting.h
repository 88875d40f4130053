#pragma once

#include "engine/scene/ScriptableObject.h"

namespace SrpEngine::Modules {

// A coarser picture while the main camera moves.
struct DynamicResoluctionSetting {
    bool useDynaimcResoluction = false;
    bool useAutoScaleInCameraMove = false;
    float autoScaleMin = 0.7f;
    float autoScaleSpeed = 0.01f, autoResumeSpeed = 0.1f; // a frame

    static void Describe(TypeBuilder<DynamicResoluctionSetting>& type);
};

class ModulesSetting : public ScriptableObject {
    ENGINE_TYPE(ModulesSetting, ScriptableObject)

public:
    DynamicResoluctionSetting dynamicResoluction;
};

} // namespace SrpEngine::Modules
