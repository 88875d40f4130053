#pragma once

#include "engine/graphics/pipeline/EffectPasses.h"
#include "engine/graphics/volume/Volume.h"
#include "render/pipeline/post/UberPass.h"
#include "render/pipeline/settings/PipelinePostProcessingSetting.h"

namespace SrpEngine {

using Rendering::Volume, Rendering::VolumeComponent, Rendering::VolumeManager, Rendering::VolumeParameter;

// An effect over the finished picture of a camera, with values that volumes give. A new one is a pair of files with a `VolumeComponent` for
// its values and a class derived from this one, which `PostProcessing` finds by its type. Beside them it needs a `PostProcessingFlag` with
// a place in the order of `PostProcessing`, a slot for its shader in `PipelineResources`, and quality levels that allow it
// (`content/pipeline`).
//     class BloomPost : public PostEffect {
//         ENGINE_TYPE(BloomPost, PostEffect)
//     public:
//         BloomPost() : PostEffect(PostProcessingFlag::Bloom) {}
//         bool IsOpening() override { return Values<Bloom>().intensity.GetValue() > 0; }
//         void AddPasses(EffectPasses& passes, PipelineContext& pipelineContext, UberPass& uber) override;
//     };
class PostEffect : public Sys::Object {
    ENGINE_TYPE(PostEffect, Sys::Object)

public:
    const PostProcessingFlag flag; // allows it in the pipeline's settings, and sets its place among the others

    virtual bool IsOpening() = 0; // by the values that hold for the camera
    virtual AttributeFlag GetAttributeFlag() const { return AttributeFlag::Intermediate; }
    // Effects that only change colours or shift places are drawn together in one pass after all others, `uber`. Textures for it must last
    // until the camera is finished: `EffectPasses::SharedTexture`.
    virtual void AddPasses(EffectPasses& passes, PipelineContext& pipelineContext, UberPass& uber) = 0;

protected:
    explicit PostEffect(PostProcessingFlag flag) : flag(flag) {}

    // Returns the pipeline's own material for a shader of its resources. Without the shader the effect fails.
    static Material& MaterialOf(PipelineContext& pipelineContext, const Ref<Shader>& shader);
    template <class T> static const T& Values() { return VolumeManager::GetStack().Get<T>(); }
};

} // namespace SrpEngine
