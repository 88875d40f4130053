#pragma once

#include "engine/object/maths/Bounds.h"
#include "render/modules/BoxSizes.h"
#include "render/modules/SRPSceneData.h"
#include "render/modules/lod/LODRenderer.h"
#include "render/modules/lod/LODs.h"
#include "render/modules/lod/SceneLodMeshPool.h"

namespace SrpEngine {
struct CpuCullingSetting;
struct MaterialSetting;
} // namespace SrpEngine

namespace SrpEngine::LOD {

// Chooses the levels of a scene's things. Derived classes decide; this one holds the things and applies the decisions.
class SceneLodCulling : public ILODCulling {
public:
    bool useEvalute = true; // a quick estimate of sizes

    SceneLodCulling(Modules::SceneThings& things, const SceneLODsData& data, SceneLodMeshPool& meshPool,
                    const std::vector<int>& lightMapIndexOffsetMap);
    virtual ~SceneLodCulling() = default;

    const SceneLODsData& GetData() const { return *data; }
    const std::vector<LODRenderer>& GetRendererList() const { return rendererList; }
    bool HasGap(const Camera& camera) const; // where one of the walls stood that the data know
    // Returns false if the mesh has no such level. If nothing is loaded yet, `lodMesh` is null and loading starts.
    bool TryLoadOrGetLodMesh(int loadIndex, int level, Mesh*& lodMesh);

    void SetDirty() override; // all go back to full detail
    void Dispose() override { rendererList.clear(); }
    std::string_view GetSection() const override { return "SceneLodCulling"; }

protected:
    const Ref<const SceneLODsData> data;
    std::vector<LODRenderer> rendererList;

    // Fills the list and the box of each. After a mistake in the data, it logs that and returns false.
    bool GatherRendererInfos(std::vector<Bounds>& boundsList);

    bool UpdateLodRendererMeshLod(LODRenderer& renderer, int lodLevel); // true if it shows another mesh now

private:
    bool isWallGone = false;      // before the list was filled
    Modules::SceneThings& things; // these three: see `SRPSceneLOD`
    SceneLodMeshPool& meshPool;
    const std::vector<int>& lightMapIndexOffsetMap;

    bool Gather(int index, std::vector<Bounds>& boundsList);
};

// Lets the processor choose: a job measures how large things look. Each frame applies what is in view, and the detail of some things.
class SceneLODCullingCPU final : public SceneLodCulling {
public:
    SceneLODCullingCPU(Modules::SceneThings& things, const SceneLODsData& data, SceneLodMeshPool& meshPool,
                       const std::vector<int>& lightMapIndexOffsetMap);

    void Culling(PipelineContext& pipelineContext) override;

private:
    Modules::BoxSizes sizes; // by place in `rendererList`
    size_t curObjectIndex = 0;

    static void UpdateActive(LODRenderer& renderer, float size, float cullScreenSize, const CpuCullingSetting& setting);
    void UpdateDetail(LODRenderer& renderer, float size, const CpuCullingSetting& setting, bool hasMidShader);
    static void UpdateMaterial(LODRenderer& renderer, float size, float distance, const MaterialSetting& setting);
};

// The share of its detail that a thing keeps, by its volume and distance.
struct SceneLodCullingFactor {
    static constexpr float maxBigMesh = 100, maxMidMesh = 80, maxSmallMesh = 40;
    static constexpr float bigMeshRate = 0.8f, midMeshRate = 0.5f, smallMeshRate = 0.2f;
    static constexpr float minBigDistance = 100, minMidDistance = 80, minSmallDistance = 40;
    static constexpr float smallDistanceRate = 0.8f, midDistanceRate = 0.5f, bigDistanceRate = 0.2f;

    static float GetLodCullingFactor(const Bounds& bounds, float distance);
    static float GetRate(float distanceRate, float meshRate) { return std::min(distanceRate + meshRate, 1.0f); }
};

} // namespace SrpEngine::LOD
