#pragma once

#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/renderers/SkinnedMeshRenderer.h"
#include "engine/graphics/scene/ViewChoices.h"
#include "render/modules/BoundsCullings.h"
#include "render/modules/LodMesh.h"
#include "render/pipeline/settings/ModulesSetting.h"

namespace SrpEngine::Modules {

// Sits on the root of a figure. The main camera draws reduced meshes of it while it looks small. `Actors` updates it now and then.
class SRPActor final : public Component, public IBoundsCullingObserver {
    ENGINE_TYPE(SRPActor, Component)

public:
    struct LODItem {
        Ref<Renderer> renderer;
        Ref<SkinnedMeshRenderer> skinnedMeshRenderer; // the same one, if it follows bones,
        Ref<MeshFilter> meshFilter;                   // or what gives it its mesh
        float screenSize = 0;                         // below which the reduced mesh will do; the largest one of the figure counts
        std::string lodBundleName, lodAssetName, lodSubAssetName;
        uint32_t key = 0; // of the reduced mesh, unique in the project

        static void Describe(TypeBuilder<LODItem>& type);

    private:
        friend class SRPActor;
        WeakRef<Mesh> fullMesh; // that the reduced one stands for
        std::shared_ptr<LodMesh> lowMesh;
        bool isKnownIncomplete = false;

        int LoadLowMesh(bool async); // returns its cost
        void Choose(ViewChoices& choices) const;
        bool IsComplete(); // logs once what is missing
        Mesh* GetMesh() const {
            return skinnedMeshRenderer ? skinnedMeshRenderer->GetSharedMesh() : meshFilter ? meshFilter->GetSharedMesh() : nullptr;
        }
    };

    AssetMaskFlag assetMask = AssetMaskFlag::Default;
    std::vector<LODItem> lodItems;
    bool async = true; // meshes may take their time

    void SetEnable(bool enable); // off: its full meshes, and no work
    bool GetForceUseHighMesh() const { return forceUseHighMesh; }
    void SetForceUseHighMesh(bool force) { forceUseHighMesh = force; }
    bool GetForceUseLowMesh() const { return forceUseLowMesh; }
    void SetForceUseLowMesh(bool force) { forceUseLowMesh = force; } // wins over the high one

    // Called by `Actors`.
    int Update(const ActorSetting& setting); // returns its cost
    void Choose(ViewChoices& choices) const;
    void ForgetView(); // it has its full meshes until the next update
    void Dispose();    // returns the reduced meshes to their loader

    int OnCullingInvoke(bool active, int param) override;

private:
    friend class Actors;
    int slot = -1; // in the list of `Actors`

    bool isEnabled = true, isStarted = false;
    bool isNearDistance = true, forceUseHighMesh = false, forceUseLowMesh = false;
    int cullingId = -1;
    Vector3 offset, boundsExtents; // of its box, seen from its place
    float screenSize = 0;

    bool WantsLowMesh() const { return forceUseLowMesh || (!isNearDistance && !forceUseHighMesh); }
    void UpdateBox(const ActorSetting& setting);
    void RemoveBox();

    void OnStart() override;
    void OnDestroy() override;
};

} // namespace SrpEngine::Modules
