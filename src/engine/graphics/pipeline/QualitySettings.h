#pragma once

#include "engine/graphics/pipeline/RenderPipeline.h"

namespace Engine {

enum class AnisotropicFiltering { Disable = 0, Enable = 1, ForceEnable = 2 };
ENGINE_ENUM(AnisotropicFiltering, Disable, Enable, ForceEnable)

enum class SkinWeights { OneBone = 1, TwoBones = 2, FourBones = 4 };
ENGINE_ENUM(SkinWeights, OneBone, TwoBones, FourBones)

enum class ColorSpace { Gamma = 0, Linear = 1 };

// What a device of some strength can afford.
struct QualityLevel {
    std::string name;
    Ref<RenderPipelineAsset> renderPipeline;          // see `QualitySettings::SetRenderPipeline`
    int vSyncCount = 1;                               // refreshes of the display that a picture stays at least
    float lodBias = 1;                                // above 1 things keep their detail longer
    int maximumLODLevel = 0;                          // the finest level that is shown
    SkinWeights skinWeights = SkinWeights::FourBones; // that move a vertex
    int pixelLightCount = 4;                          // lamps besides the sun, without a pipeline
    AnisotropicFiltering anisotropicFiltering = AnisotropicFiltering::Enable;

    // Kept for callers.
    int antiAliasing = 0;
    bool billboardsFaceCameraPosition = true;
    int particleRaycastBudget = 256;
    int maxQueuedFrames = 2;
    int asyncUploadBufferSize = 16, asyncUploadTimeSlice = 2;

    static void Describe(TypeBuilder<QualityLevel>& type);
};

// The data asset "Quality".
class QualityLevels : public ScriptableObject {
    ENGINE_TYPE(QualityLevels, ScriptableObject)

public:
    std::vector<QualityLevel> levels;
    int level = 0; // that of the start
};

struct QualitySettings {
    static inline ColorSpace activeColorSpace = ColorSpace::Gamma; // nothing changes it

    static void Use(const Ref<QualityLevels>& levels); // at the start; without them there is a single one with the defaults
    static void Reset();                               // to what they were then
    static QualityLevel& Current();
    static std::vector<std::string> GetNames();
    static int GetQualityLevel();
    static void SetQualityLevel(int level); // clamped

    static RenderPipelineAsset* GetRenderPipeline() { return Current().renderPipeline.Get(); }
    static void SetRenderPipeline(RenderPipelineAsset* asset); // ends the pipeline of another one
    static bool HasShadows();                                  // as the pipeline's settings say
};

struct GraphicsSettings {
    // Used while the quality level has no pipeline of its own.
    static RenderPipelineAsset* GetRenderPipelineAsset();
    static void SetRenderPipelineAsset(RenderPipelineAsset* asset);

    static inline bool useBatcher = true, lightsUseLinearIntensity = false; // kept for callers
};

} // namespace Engine
