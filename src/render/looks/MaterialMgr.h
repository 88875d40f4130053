#pragma once

#include "core/Singleton.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/renderers/Renderer.h"
#include "engine/scene/AfterCopy.h"

#include <map>

namespace Client {

// Hands out copies of a renderer's materials to code that changes the looks of that thing alone. It remembers the shared materials, so that
// the thing can look as before. Whoever copies the thing gets one that looks the same, but has materials of its own.
class MaterialMgr : public Kestrom::Singleton<MaterialMgr> {
    ENGINE_TYPE(MaterialMgr, Kestrom::Singleton<MaterialMgr>)

public:
    using Materials = std::span<const Ref<Material>>; // by slot, good until the renderer gets others
    using Names = std::span<const std::string>;

    bool isLimitMaterialClone = false; // no further copies: all change the shared materials themselves
    bool isNeedSyncMaterial = false;   // copies can be registered to follow their originals

    // Return the materials that the renderer draws with. From the first call on, these are copies.
    Materials GetClonedMaterials(Renderer* renderer);
    Material* GetClonedMaterial(Renderer* renderer); // of the first slot

    // These are the materials that it shares with others, and with which it will draw again.
    Materials GetSharedMaterials(const Renderer* renderer);
    Material* GetSharedMaterial(const Renderer* renderer);
    void SetSharedMaterials(Renderer* renderer, Materials materials); // slot by slot, with new copies if it has some
    void SetSharedMaterial(Renderer* renderer, Material* material);

    // Ends the copies, or makes them look like the shared materials again.
    void ResumeSharedMaterials(Renderer* renderer, bool dispose = true);
    void ResumeMaterialsKeywordsAndRenderQueue(Renderer* renderer); // resets only these two, on the copies

    void RegisterSyncMaterials(Renderer* renderer, Names excludeKeywords, Names excludeProperties);
    void UnRegisterSyncMaterials(Renderer* renderer);
    void UpdateSyncMaterials();
    static void SyncMaterialProperties(const Material& oldMat, Material& newMat, Names excludeProperties, Names excludeKeywords);

    static Ref<Material> CloneMaterial(Material& source);
    static bool IsPbrMaterial(const Material* material);

    void Update();     // forgets renderers that are gone, a part of them in each frame
    void OnGameStop(); // forgets all
    static void KeepLooks(Renderer& copy, const Renderer& source, const Copies&); // called for each copy; a second call changes nothing

private:
    struct Managed {
        WeakRef<Renderer> renderer;
        std::vector<Ref<Material>> shared;
        std::vector<int> copies; // their ids; 0 where there is none

        Ref<Material> Copy(size_t slot, const Ref<Material>& source);
        void EndCopy(size_t slot, const Ref<Material>& current);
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
    template <class F> void ResumeCopies(Renderer* renderer, F&& resume);
    bool CanSync(const Renderer* renderer, std::string_view operation);
};

} // namespace Client
