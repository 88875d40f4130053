#include "render/pipeline/settings/ModulesSetting.h"

namespace SrpEngine::Modules {

void DynamicResoluctionSetting::Describe(TypeBuilder<DynamicResoluctionSetting>& type) {
    type.Field("useDynaimcResoluction", &DynamicResoluctionSetting::useDynaimcResoluction)
        .Field("useAutoScaleInCameraMove", &DynamicResoluctionSetting::useAutoScaleInCameraMove)
        .Field("autoScaleMin", &DynamicResoluctionSetting::autoScaleMin)
        .Field("autoScaleSpeed", &DynamicResoluctionSetting::autoScaleSpeed)
        .Field("autoResumeSpeed", &DynamicResoluctionSetting::autoResumeSpeed);
}

ENGINE_DESCRIBE(ModulesSetting) {
    type.Field("desc", &ModulesSetting::desc)
        .Field("assetMaskNames", &ModulesSetting::assetMaskNames)
        .Field("dynamicResoluction", &ModulesSetting::dynamicResoluction);
}

} // namespace SrpEngine::Modules
