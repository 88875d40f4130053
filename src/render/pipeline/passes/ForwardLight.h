#pragma once

#include "render/pipeline/PipelineContext.h"

namespace SrpEngine {

// Passes the lights that the camera sees to shaders: the main one, and up to 32 others in lists.
class ForwardLight : public IExecute {
public:
    void Execute(ProcessStep step, PipelineContext& pipelineContext) override;
    // Lets the context draw by these results, and shaders know their lights.
    static void UseResults(PipelineContext& pipelineContext, const CullingResults& results);

    // For things that are not drawn as renderers. All lamps of the lists light them.
    static void UpdateMaterialBlock(PropertyBlock& block);

private:
    static inline int additionalLightCount = 0; // of the last camera

    static void ClearLights();
    static void SetupMainLight(const VisibleLight& light);
    static void SetupAdditionalLights(PipelineContext& pipelineContext);
};

// Light that a place gets from all sides, for things that are not drawn as renderers.
struct LightProbeUtility {
    static void SampleLightProbe(const Vector3& position, PropertyBlock& properties) { SampleLightProbe({&position, 1}, properties); }
    static void SampleLightProbe(std::span<const Vector3> positions, PropertyBlock& properties); // one an instance
};

// Reflections for such things.
struct ReflectionProbeUtility {
    static void SampleReflectionProbe(const PipelineContext& pipelineContext, PropertyBlock& properties); // anywhere in the picture
    static void SampleReflectionProbe(const Renderer& renderer, PropertyBlock& properties);               // where that stands
};

} // namespace SrpEngine
