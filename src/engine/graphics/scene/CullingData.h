#pragma once

#include "engine/graphics/scene/CullingResults.h"

namespace Engine {

// What stands behind the results of one cull. Later frames use it again.
struct CullingResults::Data {
    CullingParameters parameters;
    std::vector<Renderer*> renderers;
    std::vector<VisibleLight> lights;
    std::vector<float> brightness; // of the lights
    std::vector<int> lightIndices;
    std::vector<VisibleReflectionProbe> probes;

    void FindLights();
    void FindReflectionProbes();
    bool Casts(const Renderer& renderer, const Light& light) const; // a shadow that this view shows
    // Returns where along the light the first box begins that casts a shadow into the planes; infinite if there is none.
    float FindNearestCaster(const FrustumPlanes& planes, const Light& light) const;
};

} // namespace Engine
