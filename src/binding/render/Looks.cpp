/*
 * Exposes the material manager, the renderer wrapper and the sorting helpers to scripts.
 * MaterialMgr and its Singleton base are bound separately, but both lead to the same shared
 * instance.
 */
#include "binding/Table.h"
#include "render/looks/EffectOrderGroup.h"
#include "render/looks/KestromRenderer.h"
#include "render/looks/MaterialMgr.h"
#include "render/looks/SortingOrderOverrider.h"

namespace Client {

using Kestrom::KestromRenderer;
using Kestrom::Singleton;
using Kestrom::SortingOrderOverrider;

// Serves as the script constructor of both tables below, so "making" a MaterialMgr in a script
// yields the shared instance and never a second one.
static Ref<MaterialMgr> TheMaterialMgr() { return &MaterialMgr::Instance(); }

static std::vector<Ref<Material>> GetClonedMaterials(MaterialMgr& manager, Renderer* renderer) {
    // The materials are copied into a new vector of references. A script that changes its list
    // doesn't change the manager's, but the materials in it are the same objects.
    const MaterialMgr::Materials materials = manager.GetClonedMaterials(renderer);
    return {materials.begin(), materials.end()};
}

static void Bind(ClassTable<MaterialMgr>& type) {
    // ResumeSharedMaterials is bound twice: the lambda takes just the renderer and leaves the rest
    // to the C++ defaults, and the direct binding takes the full parameter list.
    type.Function("OnGameStop", &MaterialMgr::OnGameStop)
        .Function("Update", &MaterialMgr::Update)
        .Function("GetClonedMaterials", &GetClonedMaterials)
        .Function("ResumeSharedMaterials", [](MaterialMgr& manager, Renderer* renderer) { manager.ResumeSharedMaterials(renderer); })
        .Function("ResumeSharedMaterials", &MaterialMgr::ResumeSharedMaterials)
        .Constructor(&TheMaterialMgr);
}
EXPOSE(ClassTable, MaterialMgr)

static void Bind(ClassTable<Singleton<MaterialMgr>>& type) { type.Constructor(&TheMaterialMgr).Static("Instance", &MaterialMgr::Instance); }
EXPOSE(ClassTable, Singleton<MaterialMgr>)

static void Bind(ClassTable<KestromRenderer>& type) { type.ReadOnly("EngineRenderer", &KestromRenderer::GetEngineRenderer); }
EXPOSE(ClassTable, KestromRenderer)

static void Bind(ClassTable<SortingOrderOverrider>&) {}
EXPOSE(ClassTable, SortingOrderOverrider)

static void Bind(LibraryTable<EffectOrderGroup>& type) {
    type.Function("OnGameStop", &EffectOrderGroup::OnGameStop).Function("RefreshRenderOrder", &EffectOrderGroup::RefreshRenderOrder);
}
EXPOSE(LibraryTable, EffectOrderGroup, "EffectOrderGroup")

} // namespace Client
