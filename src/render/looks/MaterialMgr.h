#pragma once

#include "core/Singleton.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/renderers/Renderer.h"

#include <map>

namespace Client {

// Who changes how a single thing looks asks here for copies of its materials. Its shared ones are remembered meanwhile, so that it can look
// as before.
class MaterialMgr : public Kestrom::Singleton<MaterialMgr> {
    ENGINE_TYPE(MaterialMgr, Kestrom::Singleton<MaterialMgr>)

public:
    using Materials = std::span<const Ref<Material>>; // by slot, good until the renderer gets others
    using Names = std::span<const std::string>;

    bool isLimitMaterialClone = false; // no further copies: all change the shared materials themselves
    bool isNeedSyncMaterial = false;   // copies can be registered to follow their originals

    // What the renderer draws with, copies from the first call on.
    Materials GetClonedMaterials(Renderer* renderer);
    Material* GetClonedMaterial(Renderer* renderer); // of the first slot

    // What it shares with others, and will draw with again.
    Materials GetSharedMaterials(const Renderer* renderer);
    Material* GetSharedMaterial(const Renderer* renderer);
    void SetSharedMaterials(Renderer* renderer, Materials materials); // slot by slot, with new copies if it has some
    void SetSharedMaterial(Renderer* renderer, Material* material);

    // Ends the copies, or makes them look like the shared materials again.
    void ResumeSharedMaterials(Renderer* renderer, bool dispose = true);
    void ResumeMaterialsKeywordsAndRenderQueue(Renderer* renderer); // and no more, on the copies

    void RegisterSyncMaterials(Renderer* renderer, Names excludeKeywords, Names excludeProperties);
    void UnRegisterSyncMaterials(Renderer* renderer);
    void UpdateSyncMaterials();
    static void SyncMaterialProperties(const Material& oldMat, Material& newMat, Names excludeProperties, Names excludeKeywords);

    static Ref<Material> CloneMaterial(Material& source);
    static bool IsPbrMaterial(const Material* material);

    void Update();     // forgets renderers that are gone, a part of them in each frame
    void OnGameStop(); // forgets all

private:
    struct Managed {
        WeakRef<Renderer> renderer;
        std::vector<Ref<Material>> shared;
        std::vector<int> copies; // their ids; 0 where there is none

        Ref<Material> Copy(size_t slot, const Ref<Material>& source);
        void EndCopy(size_t slot, const Ref<Material>& current) const;
    };
    struct SyncMaterialItem {
        WeakRef<Material> source, copy;
        std::vector<std::string> excludeKeywords, excludeProperties;
    };

    std::map<int, Managed> managed; // by the renderer's id
    int lastLookedAt = 0;
    std::vector<SyncMaterialItem> synced;

    Managed& Manage(Renderer& renderer);
    Managed* Find(const Renderer* renderer);
    template <class F> void EachCopy(Renderer* renderer, F&& visit);
    bool CanSync(const Renderer* renderer, std::string_view operation);
};

} // namespace Client
