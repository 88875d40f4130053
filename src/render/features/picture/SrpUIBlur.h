#pragma once

#include "engine/graphics/Texture.h"
#include "engine/ui/graphics/Image.h"
#include "render/pipeline/Features.h"

namespace Client {

using namespace Engine;
using SrpEngine::AttributeFlag, SrpEngine::PipelineContext;

// Shows a texture blurred and wavering in the image beside it.
class SrpUIBlur : public ScriptBehaviour, public SrpEngine::IFeature {
    ENGINE_TYPE(SrpUIBlur, ScriptBehaviour)

public:
    Ref<Texture> texture;
    float blurFactor = 0; // of 1/512 of its height
    float waveStrength = 0, totalFactor = 0, waveWith = 0;

    void AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::None; }

private:
    Ref<RenderTexture> renderTexture;

    void OnEnable() override;
    void OnDisable() override;
    void Dispose();
};

} // namespace Client
