#pragma once

#include "engine/graphics/ComputeShader.h"
#include "engine/scene/ScriptableObject.h"

namespace SrpEngine {

// Leaves out things smaller than `nearSize` from `nearDistance` on. The limit grows to `farSize` at `farDistance`.
struct SizeSetting {
    float nearDistance = 200, nearSize = 25;
    float farDistance = 1000, farSize = 50;

    static void Describe(TypeBuilder<SizeSetting>& type);
};

struct CullingSizeSetting {
    bool useSizeCulling = false;
    SizeSetting sizeSetting;

    static void Describe(TypeBuilder<CullingSizeSetting>& type);
};

// Draws depth first, so that hidden surfaces cost little.
struct EarlyZSetting {
    bool useEarlyZ = false;
    bool includeAlphaTest = false;
    bool useSizeCulling = false;
    SizeSetting sizeSetting; // at least the culling sizes, as the sky is drawn after solid things

    static void Describe(TypeBuilder<EarlyZSetting>& type);
};

// Settings for meshes that the card culls cluster by cluster.
class ClusterSetting : public ScriptableObject {
    ENGINE_TYPE(ClusterSetting, ScriptableObject)

public:
    bool useCluster = false;
    Ref<ComputeShader> cullingShader;
    bool useTriangleCulling = false; // finer
    Ref<ComputeShader> triangleCullingShader;
    CullingSizeSetting cullingSize;
    EarlyZSetting earlyZ;
    bool isDirty = false;

    void MarkDirty();
};

} // namespace SrpEngine
