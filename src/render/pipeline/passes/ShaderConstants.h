#pragma once

#include "render/pipeline/PipelineContext.h"

namespace SrpEngine {

// Names that the pipeline and its shaders share.

struct ShaderKeywordStrings {
    static constexpr const char* MainLightShadows = "_MAIN_LIGHT_SHADOWS";
    static constexpr const char* MainLightShadowCascades = "_MAIN_LIGHT_SHADOWS_CASCADE";
    static constexpr const char* MainLightShadowScreen = "_MAIN_LIGHT_SHADOWS_SCREEN";
    static constexpr const char* SoftShadows = "_SHADOWS_SOFT";
    static constexpr const char* AdditionalLightsPixel = "_ADDITIONAL_LIGHTS";
    static constexpr const char* MixedLightingSubtractive = "_MIXED_LIGHTING_SUBTRACTIVE";
    static constexpr const char* LinearToSRGBConversion = "_LINEAR_TO_SRGB_CONVERSION";
    static constexpr const char* OffAlphaTest = "_OFF_ALPHA_TEST";
    static constexpr const char* ViewHole = "ENABLE_VIEW_HOLE"; // it may open before the player's figure
};

struct ShaderPassName {
    static constexpr const char* Forward = "Forward";
    static constexpr const char* Forward_Mid = "Forward_Mid";
    static constexpr const char* DepthOnly = "DepthOnly";
};

// Name ids of pass tags.
struct ShaderTagIds {
    static inline const int SRPDefaultUnlit = ShaderNames::Id("SRPDefaultUnlit");
    static inline const int DepthOnly = ShaderNames::Id("DepthOnly");
    static inline const int DepthOnly_Mid = ShaderNames::Id("DepthOnly_Mid");
    static inline const int BaseOnly = ShaderNames::Id("BaseOnly");
    static inline const int Forward = ShaderNames::Id("Forward");
    static inline const int Forward_Mid = ShaderNames::Id("Forward_Mid");
    static inline const int Forward_Low = ShaderNames::Id("Forward_Low");
    static inline const int DepthOnly_Low = ShaderNames::Id("DepthOnly_Low");
};

// Properties by which materials treat depth; floats.
struct ShaderProperties {
    static inline const int ZWrite = ShaderNames::Id("_ZWrite"), ZTest = ShaderNames::Id("_ZTest");
};
enum class ZWrite { Off = 0, On = 1 };
enum class ZTest { Always = 0, Less = 2, Equal = 3, LEqual = 4, GEqual = 5 };

// Ranges of sorting orders for different uses. Both ends are included.
struct SortingOrderRange {
    int first, last;

    static const SortingOrderRange EffectSortingOrderRange, DynamicSortingOrderRange, staticSortingOrderRange;
};
inline constexpr SortingOrderRange SortingOrderRange::EffectSortingOrderRange{0, 32767},
    SortingOrderRange::DynamicSortingOrderRange{-32000, -1}, SortingOrderRange::staticSortingOrderRange{-32767, -32001};

// Passes those values of the scene and the camera to shaders that the render context does not set.
class ShaderConstants : public IExecute {
public:
    void Execute(ProcessStep step, PipelineContext& pipelineContext) override;

private:
    static void SetSceneValues();
    static void SetCameraValues(const Camera& camera);
};

} // namespace SrpEngine
