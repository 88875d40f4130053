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
};

} // namespace Engine
