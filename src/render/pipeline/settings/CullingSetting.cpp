/*
 * Registers by name the settings for depth, size and frustum culling, which `CullingSetting`
 * gathers in one asset.
 */
#include "render/pipeline/settings/CullingSetting.h"

#include "engine/graphics/Shader.h"

namespace SrpEngine::Culling {

// The header only declares `Shader`; its full type comes from the include above.
void HizSetting::Describe(TypeBuilder<HizSetting>& type) {
    type.Field("useHiz", &HizSetting::useHiz)
        .Field("isGPUDriven", &HizSetting::isGPUDriven)
        .Field("genHizMipmapCS", &HizSetting::genHizMipmapCS)
        .Field("genHizMipmap", &HizSetting::genHizMipmap)
        .Field("hizResolution", &HizSetting::hizResolution)
        .Field("maxMipmapCount", &HizSetting::maxMipmapCount);
}

// Within this namespace the name hides `SrpEngine::SizeSetting`, which has other fields.
void SizeSetting::Describe(TypeBuilder<SizeSetting>& type) {
    type.Field("useSize", &SizeSetting::useSize)
        .Field("cullingNear", &SizeSetting::cullingNear)
        .Field("screenSizeCulling", &SizeSetting::screenSizeCulling);
}

ENGINE_DESCRIBE(CullingSetting) {
    type.Field("hiz", &CullingSetting::hiz)
        .Field("sizeCulling", &CullingSetting::sizeCulling)
        .Field("useFrustum", &CullingSetting::useFrustum);
}

} // namespace SrpEngine::Culling
