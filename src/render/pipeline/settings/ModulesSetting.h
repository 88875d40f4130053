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
    std::string desc = "放置各项目组的通用功能模块设置，这些模块一般不处理业务逻辑, 只对性能优化或资源检测负责"; // for authors, as the next
    std::vector<std::string> assetMaskNames;
    DynamicResoluctionSetting dynamicResoluction;
};

} // namespace SrpEngine::Modules
