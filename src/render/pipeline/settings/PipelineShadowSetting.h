#pragma once

#include "render/pipeline/settings/PipelineQualitySetting.h"

namespace Engine {
class Shader;
}

namespace SrpEngine {

enum class ShadowCascadesOption { NoCascades = 0, TwoCascades = 1, FourCascades = 2 };
ENGINE_ENUM(ShadowCascadesOption, NoCascades, TwoCascades, FourCascades)

enum class ShadowResolution { Size2048 = 0, Size1024 = 1 };
ENGINE_ENUM(ShadowResolution, Size2048, Size1024)

// Shadows of the sun. The light must cast them, too.
struct PipelineShadowSetting {
    bool isSupportShadow = false;
    bool isSupportSoftShadow = false;
    RenderingLayerMask renderingLayerMask = RenderingLayerMask::ShadowCaster; // which renderers cast them
    float shadowDepthBias = 1, shadowNormalBias = 1;
    float shadowDistance = 70;
    ShadowCascadesOption shadowCascades = ShadowCascadesOption::FourCascades;
    float csSplit1 = 3.35f, csSplit2 = 10, csSplit3 = 23.35f; // where cascades end, in percent of the distance
    ShadowResolution shadowResolution = ShadowResolution::Size2048;
    bool useScreenShadow = false; // on the finished picture, not in the shaders of things
    bool useScreenSoftShadow = false;
    Ref<Shader> screenShadowShader;
    float screenShadowIntensity = 0.5f; // 0 to 1, the darkest
    Color screenShadowColor = Color::black;

    void Update(); // brings the ends of the cascades in order
    int GetCascadesCount() const;
    int GetShadowMapRTSize() const { return shadowResolution == ShadowResolution::Size1024 ? 1024 : 2048; }

    static void Describe(TypeBuilder<PipelineShadowSetting>& type);
};

} // namespace SrpEngine
