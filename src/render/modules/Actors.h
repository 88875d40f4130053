#pragma once

#include "render/modules/MainCameraModule.h"
#include "render/modules/SRPActor.h"
#include "render/modules/SlotList.h"

#include <unordered_map>

namespace SrpEngine::Modules {

// Updates the meshes of figures, see `SRPActor`: some in each frame, as far as the budget goes.
class Actors final : public MainCameraModule<Actors, ProcessStep::CameraRenderBegin> {
    ENGINE_TYPE(Actors, Singleton<Actors>)

public:
    Actors();
    void SetAssetLoader(IAssetLoader* loader); // brings the reduced meshes

    // Called by the figures.
    void AddActor(SRPActor& actor);
    void RemoveActor(SRPActor& actor);
    std::shared_ptr<LodMesh> ShareMesh(uint32_t key); // null without a loader

    void Step() override;
    void Dispose() override;

private:
    SlotList<SRPActor*> actors;
    Ref<IAssetLoader> assetLoader;
    std::unordered_map<uint32_t, std::weak_ptr<LodMesh>> meshes; // by their keys

    void Work(PipelineContext& pipelineContext) override;
    void DisposeActors();
};

} // namespace SrpEngine::Modules
