#pragma once

#include "engine/jobs/Jobs.h"
#include "render/terrain/Terrains.h"

namespace SrpEngine::Terrain {

// A job's result for one thing.
struct DetailView {
    bool isVisible = false;
    uint8_t lodIndex = 0; // 3 x level of the mesh + level of the shader
    bool hasChanged = true;
};

class ITerrainDetailObserver {
public:
    virtual int OnCullingInvoke(std::span<const DetailView> views) = 0; // called after a change; returns how much work it was

protected:
    ~ITerrainDetailObserver() = default;
};

// Finds the things of a terrain that are in view, without kernels. Its job runs beside the frame. If a camera turns or moves far, or there
// are several, it waits for the job, so that nothing is missing.
class TerrainDetailCullings final : public ITerrainCullingPass {
public:
    ~TerrainDetailCullings();

    void AddDetailCulling(std::span<const Matrix4x4> places, const Bounds& box, const Vector3& size, ITerrainDetailObserver& observer);
    void RemoveDetailCulling(const ITerrainDetailObserver& observer);

    void Culling(PipelineContext& pipelineContext) override;

private:
    struct Thing {
        Bounds box;
        Vector3 extents; // by which its level is chosen, however it is scaled
    };
    struct CullingGroup {
        ITerrainDetailObserver* observer;
        size_t length;
    };
    std::vector<CullingGroup> cullingGroups;
    std::vector<Thing> things; // group after group
    std::vector<DetailView> views;
    JobHandle job;                       // writes the views
    size_t nextGroup = 0, nextThing = 0; // the next to be notified
    bool isDirty = false;
    const Camera* lastCamera = nullptr;
    Vector3 lastPosition, lastForward;

    void StartCulling(const PipelineContext& pipelineContext);
    void UpdateCullingGroups(int maxStrideCost);
};

} // namespace SrpEngine::Terrain
