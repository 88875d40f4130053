#pragma once

#include "render/pipeline/Features.h"
#include "render/pipeline/SceneView.h"

namespace Old::SRP {

using namespace Engine;
using SrpEngine::IFeature;

using SrpEngine::AttributeFlag, SrpEngine::PassEvent, SrpEngine::PipelineContext, SrpEngine::RenderingLayerMask, SrpEngine::RtDimensionSize,
    SrpEngine::SceneParts;

// Draws the scene as a plane mirrors it, for the surfaces that show it.
class QxReflection : public Sys::Object, public SrpEngine::IFeature {
    ENGINE_TYPE(QxReflection, Sys::Object)

public:
    int cullingMask;
    SceneParts drawTag;
    RenderingLayerMask renderMask;
    RtDimensionSize rtDimensionSize = RtDimensionSize::Full;
    Target overrideDestRt = Target::None(); // with depth; none: the global texture `_ReflectTexture`

    QxReflection(int cullingMask, SceneParts drawTag, RenderingLayerMask renderMask = RenderingLayerMask::Default);

    // Things lower than `clipPlaneOffset` above the plane are left out. The normal is the plane's up axis unless `normalDir` is given.
    void SetPlane(Transform& plane, float clipPlaneOffset = 0.07f, std::optional<Vector3> normalDir = {});
    void SetAttributeFlag(AttributeFlag flag) { attributeFlag = flag; }
    void ImprovePerformance(PropertyName passName); // things show unlit, by this pass if they have it

    using IFeature::Execute;
    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return attributeFlag; }

private:
    WeakRef<Transform> transform;
    float clipPlaneOffset = 0.07f;
    std::optional<Vector3> normal;
    AttributeFlag attributeFlag = AttributeFlag::None;
    std::vector<int> cheaperTags; // none: things are lit
};

} // namespace Old::SRP
