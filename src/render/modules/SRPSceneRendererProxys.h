#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "render/modules/lod/SRPSceneLOD.h"
#include "render/pipeline/settings/ModulesSetting.h"

#include <map>
#include <span>

namespace SrpEngine::Modules {

// Renderers that only shadows or only mirrors see, in place of the scene's own, which are left to the cameras.
// Their materials are simpler and shared, which joins draws.
class SRPSceneRendererProxys {
public:
    // The proxies are made below the owner.
    SRPSceneRendererProxys(SceneObject& owner, std::span<MeshRenderer* const> renderers, const SceneSetting& setting,
                           LOD::SRPSceneLOD* sceneLOD);
    ~SRPSceneRendererProxys();
    SRPSceneRendererProxys(const SRPSceneRendererProxys&) = delete;

    void Update(); // the proxies follow their originals
    void Choose(ViewChoices& choices) const;

private:
    struct Proxy {
        WeakRef<MeshRenderer> renderer, original;
        Ref<Mesh> fullMesh;
        int lodIndex = -1;
        uint32_t placeVersion = ~0u; // of the original, when it was last followed
    };
    struct Replaced {
        WeakRef<MeshRenderer> renderer;
        RenderingLayerMask layers;
    };
    using Materials = std::map<const Material*, Ref<Material>>; // by the original, which its renderer holds

    const WeakRef<LOD::SRPSceneLOD> sceneLOD;
    const bool useLodMeshProxy;
    const Ref<Shader> shadowCasterShader, reflectionShader;
    std::vector<Proxy> proxies;
    std::vector<Replaced> replaced;
    std::vector<WeakRef<SceneObject>> roots;
    Materials shadowMaterials, reflectionMaterials;
    Ref<Material> solidShadowMaterial;
    WeakRef<const LOD::SceneLODsData> matched; // the data to which `lodIndex` belongs

    void Add(MeshRenderer& original, Transform& root, RenderingLayerMask pass);
    Ref<Material> MakeShadowMaterial(const Material& original);
    Ref<Material> MakeReflectionMaterial(const Material& original);
    void FindLodIndexes();
    Mesh* FindMesh(const Proxy& proxy) const;
    void Follow(Proxy& proxy) const;
};

} // namespace SrpEngine::Modules
