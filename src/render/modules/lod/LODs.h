#pragma once

#include "assets/loaders/IAssetLoader.h"
#include "render/modules/MainCameraModule.h"

namespace SrpEngine::LOD {

class SRPSceneLOD;

// Decides once in each frame, before the main camera draws, how much detail things have.
class ILODCulling {
public:
    virtual void SetDirty() = 0; // the settings have changed
    virtual void Culling(PipelineContext& pipelineContext) = 0;
    virtual void Dispose() = 0;                      // may be called again
    virtual std::string_view GetSection() const = 0; // in the profiler

protected:
    ~ILODCulling() = default;
    static bool Fail(std::string_view what); // logs a mistake in the scene's data. False
};

// Runs these, as long as there is a loader for meshes.
class LODs final : public Modules::MainCameraModule<LODs, ProcessStep::CameraRenderBegin> {
    ENGINE_TYPE(LODs, Singleton<LODs>)

public:
    void AddLodCulling(ILODCulling& lodCulling);
    void RemoveLodCulling(const ILODCulling& lodCulling) { std::erase(lodcullings, &lodCulling); }
    void AddSRPLod(SRPSceneLOD& sceneLod);
    void RemoveSRPLod(const SRPSceneLOD& sceneLod) { std::erase(sceneLods, &sceneLod); }
    void SetAssetLoader(Modules::IAssetLoader* loader); // of all scenes

    void Dispose() override; // registered ones stay, without a loader

private:
    std::vector<SRPSceneLOD*> sceneLods;
    std::vector<ILODCulling*> lodcullings; // in the order in which they run
    Ref<Modules::IAssetLoader> assetLoader;
    bool isLoaderNew = false;

    LODs();
    void Work(PipelineContext& pipelineContext) override;
};

} // namespace SrpEngine::LOD
