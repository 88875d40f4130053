#pragma once

#include "render/features/BaseScriptableRender.h"
#include "render/pipeline/settings/PipelineQualitySetting.h"

namespace SrpEngine {

// A material laid over the whole picture.
class ScriptableRenderFeature : public BaseScriptableRender {
    ENGINE_TYPE(ScriptableRenderFeature, BaseScriptableRender)

public:
    enum class RenderType {
        GenerateRT = 0, // into a texture that later draws of the frame find by its name
        ProcessIRT = 1, // in place of the picture
    };

    RenderType renderType = RenderType::GenerateRT;
    Ref<Material> material;
    std::string passName = "Forward";
    std::string cmdName = "ScriptableRenderFeature";
    std::string renderTextureName = "ScriptableRenderFeatureRT";
    RtDimensionSize rtDimensionSize = RtDimensionSize::Full;
    ColorRtForamt colorRtForamt = ColorRtForamt::RGB565; // kept: the texture has the format of the camera's pictures

    void AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return attributeFlag | AttributeFlag::Intermediate; }

private:
    int renderTexture = 0; // its name id
    int passIndex = -1;
};
ENGINE_ENUM(ScriptableRenderFeature::RenderType, GenerateRT, ProcessIRT)

} // namespace SrpEngine
