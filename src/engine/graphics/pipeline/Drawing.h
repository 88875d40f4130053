#pragma once

#include "engine/graphics/RenderQueue.h"
#include "engine/graphics/pipeline/PassTags.h"
#include "engine/graphics/scene/CullingResults.h"

namespace Engine {

class Material;

// In which order things are drawn. The place in a canvas and among the tags always counts.
struct SortingCriteria {
    enum Bits {
        SortingOrder = 1,
        RenderQueue = 2,
        BackToFront = 4,
        FrontToBack = 8, // roughly
        StateChanges = 16,
        CanvasOrder = 32,
        Transparent = 23,
        Opaque = 59,
    };
};

// What shaders receive for each object.
struct PerObjectData {
    enum Bits {
        LightProbe = 1, // else the ambient light
        ReflectionProbes = 2,
        Lightmaps = 8,
        LightData = 16,
        LightIndices = 64,
    };
};

struct DrawingSettings {
    Camera* camera = nullptr;
    int criteria = 0;
    PassTags tags;
    bool isForDepth = false; // of transparent things only preferred passes are drawn
    int mainLightIndex = -1;
    bool enableDynamicBatching = false, enableInstancing = false; // equal neighbours become one draw
    int perObjectData = 0;
    Material* overrideMaterial = nullptr; // takes the place of each that has a listed pass
    int overridePass = 0;
};

struct FilteringSettings {
    int queueMin = 0, queueMax = RenderQueue::last; // inclusive
    int layerMask = -1;
    uint32_t renderingLayerMask = ~0u;
    uint32_t limitLayers = 0, shownLayers = ~0u; // what is in one of the first must be in one of the others, too
};

struct RenderStateBlock {
    enum Mask { Nothing = 0, Depth = 1 };
    int mask = Nothing;
    bool depthWrite = true;
    int depthTest = 4;
};

struct ShadowDrawingSettings {
    CullingResults results;
    int lightIndex = 0;
    ShadowSplit splitData;
    FilteringSettings filtering = {}; // the light says in which layers things cast shadows
};

} // namespace Engine
