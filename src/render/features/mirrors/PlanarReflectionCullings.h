#pragma once

#include "engine/graphics/renderers/Renderer.h"
#include "render/pipeline/PipelineContext.h"

namespace SrpEngine::Feature {

// A scene may have many mirroring planes, but only a few can show a picture of their own. Finds those that matter most.
class PlanarReflectionCullings {
public:
    bool useEvalute = true; // sizes are estimated by the distance; else they are those on the screen

    void AddPlanar(Transform& transform, bool isCull, int sceneIndex); // its mesh gives its size; without `isCull` it is always active
    void RemovePlanar(const Transform& transform);
    void RemoveAllPlanars() { planars.clear(); }

    // Chooses up to `reflectNum` planes that are in view of the context's camera and not too small. Returns whether there are any.
    bool OnCulling(const PipelineContext& pipelineContext, float minShowCullScreenSize, float cullObjScale, int reflectNum);
    bool HasBigReflect(float minUpdateSkyRTCullScreenSize) const;
    bool IsEnableReflection(const Transform& transform) const;
    bool IsAnyInView(const Camera& camera) const;

private:
    struct PlanarReflectionInfo {
        WeakRef<Transform> transform;
        Bounds bounds;
        bool isCull;
        int sceneIndex; // by which the scene's baked visibility knows it; -1: not at all
        float screenSize = 0;
        bool active = false;
    };
    std::vector<PlanarReflectionInfo> planars; // the largest first

    void SortPlanarList(const PipelineContext& pipelineContext);
};

} // namespace SrpEngine::Feature
