/*
 * Builds substitute renderers for the shadow and reflection passes and keeps them in step with the
 * scene's own. The constructor goes through the renderers once for each pass whose shader is set;
 * `Add` swaps the materials, makes the proxy and marks the pass as replaced on the original.
 * `Update` then copies visibility, lightmap, mesh and place from the originals through `Follow`,
 * and `Choose` passes on what a view decided for them. The destructor clears the marks, so that
 * the originals take the passes back.
 */
#include "render/modules/SRPSceneRendererProxys.h"

#include "engine/graphics/RenderQueue.h"
#include "engine/graphics/pipeline/PassTags.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "render/modules/LayerBits.h"
#include "render/modules/StaticSortingOrders.h"
#include "render/pipeline/passes/ShaderConstants.h"

#include <algorithm>

namespace SrpEngine::Modules {

using Rendering::ShadowCastingMode;
using enum RenderingLayerMask;

static constexpr const char *alphaTest = "ENABLE_ALPHA_TEST", *wave = "ENABLE_VERT_ANIM_GRASS_WAVE";

static bool Has(const MeshRenderer& renderer, RenderingLayerMask bit) {
    // The casting mode can switch shadows off although the layer is set, so that pass asks for
    // both.
    return renderer.GetDrawnLayers() & static_cast<uint32_t>(bit) &&
           (bit != ShadowCaster || renderer.shadowCastingMode != ShadowCastingMode::Off);
}

SRPSceneRendererProxys::SRPSceneRendererProxys(SceneObject& owner, std::span<MeshRenderer* const> renderers, const SceneSetting& setting,
                                               LOD::SRPSceneLOD* sceneLOD)
    : sceneLOD(sceneLOD), useLodMeshProxy(setting.useLodMeshProxy), shadowCasterShader(setting.shadowCasterShader),
      reflectionShader(setting.reflectionShader) {
    for (const auto& [name, pass, shader] : {std::tuple("ShadowRenderers", ShadowCaster, shadowCasterShader.Get()),
                                             std::tuple("ReflectionRenderers", Reflection, reflectionShader.Get())}) {
        // Without a shader there are no proxies for this pass, and the originals keep it.
        if (!shader) continue;
        const Ref<SceneObject> root = SceneObject::Make(name, owner.transform);
        roots.emplace_back(root.Get());
        for (MeshRenderer* renderer : renderers)
            if (Has(*renderer, pass)) Add(*renderer, *root->transform, pass);
    }
}

SRPSceneRendererProxys::~SRPSceneRendererProxys() {
    // The sorting has to let go of the proxies while they still exist; once the roots are
    // destroyed, the weak references lead nowhere.
    for (const Proxy& proxy : proxies)
        if (proxy.renderer) StaticSortingOrders::Instance().RemoveRenderer(*proxy.renderer);
    for (const WeakRef<SceneObject>& root : roots)
        if (root) DestroyNow(root.Get());
    for (const auto& [renderer, layers] : replaced)
        if (renderer) renderer->replacedLayers &= ~static_cast<uint32_t>(layers);
}

// The proxy draws materials without the pass as the original does.
void SRPSceneRendererProxys::Add(MeshRenderer& original, Transform& root, RenderingLayerMask pass) {
    const auto* filter = original.GetComponent<MeshFilter>();
    if (!filter || !filter->GetSharedMesh()) return;
    const bool isShadow = pass == ShadowCaster;
    const auto replace = [&](RenderingLayerMask layers) {
        original.replacedLayers |= static_cast<uint32_t>(layers);
        replaced.push_back({&original, layers});
    };
    // Gets no proxy at all: it is only taken out of the cameras and the shadows.
    if (original.sceneObject->tag == "EditorOnly") return replace(LayerBits::ofCameras | ShadowCaster);

    static const int casts = ShaderNames::Id("ShadowCaster");
    std::vector<Ref<Material>> materials = original.GetSharedMaterials();
    for (Ref<Material>& material : materials) {
        Shader* shader = material ? material->GetShader() : nullptr;
        if (shader && PassTags::Has(*shader, isShadow ? casts : ShaderTagIds::BaseOnly))
            material = isShadow ? MakeShadowMaterial(*material) : MakeReflectionMaterial(*material);
    }
    // No material was swapped, so a proxy would gain nothing. Leaving before `replace` matters:
    // the original must keep a pass that no proxy takes over.
    if (materials == original.GetSharedMaterials()) return;

    const Ref<SceneObject> object = SceneObject::Make(original.sceneObject->name, &root);
    object->layer = original.sceneObject->layer;
    object->AddComponent<MeshFilter>();
    auto& renderer = *object->AddComponent<MeshRenderer>();
    renderer.SetSharedMaterials(std::move(materials));
    constexpr auto ofCameras = static_cast<uint32_t>(LayerBits::ofCameras); // they draw the original, but its limits hold here, too
    renderer.renderingLayerMask = static_cast<uint32_t>(pass) | (original.renderingLayerMask & ofCameras);
    renderer.replacedLayers = ofCameras;
    renderer.reflectionProbeUsage = Rendering::ReflectionProbeUsage::Off;
    renderer.lightProbeUsage = Rendering::LightProbeUsage::Off;
    replace(pass);
    proxies.push_back({&renderer, &original, filter->GetSharedMesh()});
    Follow(proxies.back());
    StaticSortingOrders::Instance().AddRenderer(renderer);
}

Ref<Material> SRPSceneRendererProxys::MakeShadowMaterial(const Material& original) {
    std::vector<std::string> keywords = original.GetShaderKeywords();
    // Counted before the other keywords are dropped, since the queue below depends on the full
    // number.
    const int count = static_cast<int>(keywords.size());
    std::erase_if(keywords, [](const std::string& keyword) { return keyword != alphaTest && keyword != wave; });
    // With neither keyword left, the shadow needs nothing from the original, so all such materials
    // share one.
    if (keywords.empty()) {
        if (!solidShadowMaterial) {
            solidShadowMaterial = New<Material>(*shadowCasterShader);
            solidShadowMaterial->SetRenderQueue(RenderQueue::geometry);
        }
        return solidShadowMaterial;
    }
    // The reference points into the map: a first lookup inserts null, and the assignment below
    // fills that entry for later renderers with the same material.
    Ref<Material>& made = shadowMaterials[&original];
    if (made) return made;
    made = New<Material>(original);
    made->SetShader(shadowCasterShader.Get());
    // An original with alpha test and four keywords in all gets the alpha test queue plus 4,
    // however few of them remain.
    made->SetRenderQueue((std::ranges::count(keywords, alphaTest) ? RenderQueue::alphaTest : RenderQueue::geometry) + count);
    made->SetShaderKeywords(keywords);
    return made;
}

Ref<Material> SRPSceneRendererProxys::MakeReflectionMaterial(const Material& original) {
    Ref<Material>& made = reflectionMaterials[&original];
    if (made) return made;
    made = New<Material>(original);
    made->SetRenderQueue(original.GetRenderQueue());
    made->SetShader(reflectionShader.Get());
    made->SetShaderKeywords(original.IsKeywordEnabled(alphaTest) ? std::vector<std::string>{alphaTest} : std::vector<std::string>());
    return made;
}

void SRPSceneRendererProxys::Update() {
    // Must run first, as `Follow` picks the mesh by the indexes found here.
    if (useLodMeshProxy) FindLodIndexes();
    for (Proxy& proxy : proxies) Follow(proxy);
}

// In a view that draws the original with less detail, the proxy casts the shadow of that.
void SRPSceneRendererProxys::Choose(ViewChoices& choices) const {
    for (const Proxy& proxy : proxies) {
        const ViewChoice* found = proxy.renderer && proxy.original ? choices.Find(*proxy.original) : nullptr;
        if (!found || !proxy.renderer->GetEnabled() || !proxy.renderer->sceneObject->IsActiveInHierarchy()) continue;
        // Copied out first, since `For` may add an entry and `found` need not stay valid after
        // that.
        const uint32_t withoutLayers = found->withoutLayers;
        // With `useLodMeshProxy` the proxy keeps the mesh from `FindMesh` in all views, so the
        // view's choice of mesh is dropped.
        const WeakRef<Mesh> mesh = useLodMeshProxy ? nullptr : found->mesh;
        ViewChoice& own = choices.For(*proxy.renderer);
        own.withoutLayers = withoutLayers;
        own.mesh = mesh;
    }
}

void SRPSceneRendererProxys::FindLodIndexes() {
    const LOD::SceneLodCulling* culling = sceneLOD ? sceneLOD->GetCulling() : nullptr;
    // Matching is done once for the same data. While the list is still empty `matched` is left
    // alone, so the next update tries again.
    if (!culling || culling->GetRendererList().empty() || matched == &culling->GetData()) return;
    matched = &culling->GetData();
    std::map<const MeshFilter*, int> indexes;
    for (const LOD::LODRenderer& renderer : culling->GetRendererList()) indexes[renderer.GetFilter()] = renderer.lodIndex;
    // Indexes of earlier data mean nothing here. Proxies that get no new one stay at -1, for which
    // `FindMesh` returns the full mesh.
    for (Proxy& proxy : proxies) proxy.lodIndex = -1;
    for (Proxy& proxy : proxies) {
        if (!proxy.original) continue;
        const auto index = indexes.find(proxy.original->GetComponent<MeshFilter>());
        if (index == indexes.end())
            return Debug::LogError(
                Format("[TryFetchMeshLodLoadIndex] TryUseMeshLod失败，找不到对应的lodIndex, {0}", proxy.original->sceneObject->name));
        proxy.lodIndex = index->second;
    }
}

// Returns the original's mesh, or always its first reduced one once that is loaded.
Mesh* SRPSceneRendererProxys::FindMesh(const Proxy& proxy) const {
    if (!useLodMeshProxy) return proxy.original->GetComponent<MeshFilter>()->GetSharedMesh();
    LOD::SceneLodCulling* culling = sceneLOD ? sceneLOD->GetCulling() : nullptr;
    Mesh* mesh = nullptr;
    // An index counts only for the data it was matched with. Otherwise, or until the reduced mesh
    // is loaded, the mesh kept since construction is used.
    if (culling && proxy.lodIndex >= 0 && matched == &culling->GetData()) culling->TryLoadOrGetLodMesh(proxy.lodIndex, 1, mesh);
    return mesh ? mesh : proxy.fullMesh.Get();
}

void SRPSceneRendererProxys::Follow(Proxy& proxy) const {
    if (!proxy.renderer) return;
    MeshRenderer& renderer = *proxy.renderer;
    const MeshRenderer* original = proxy.original.Get();
    const bool isThere =
        original && original->GetEnabled() && original->sceneObject->IsActiveInHierarchy() && original->GetComponent<MeshFilter>();
    renderer.forceRenderingOff = !isThere || original->forceRenderingOff;
    if (!isThere) return;
    renderer.lightmapIndex = original->lightmapIndex;
    renderer.lightmapScaleOffset = original->lightmapScaleOffset;
    auto& filter = *renderer.GetComponent<MeshFilter>();
    if (Mesh* mesh = FindMesh(proxy); mesh != filter.GetSharedMesh()) filter.SetSharedMesh(mesh);
    const Transform& place = *original->transform;
    const uint32_t version = place.WorldVersion();
    // Proxies of things that stand still are done here, which spares them the work on the
    // transform.
    if (std::exchange(proxy.placeVersion, version) == version) return;
    // The local scale is relative to the root: an original of size 6 below a root of size 2 gets
    // 3.
    const Vector3 size = place.GetLossyScale(), around = renderer.transform->GetParent()->GetLossyScale();
    renderer.transform->SetPositionAndRotation(place.GetPosition(), place.GetRotation());
    renderer.transform->SetLocalScale({size.x / around.x, size.y / around.y, size.z / around.z});
}

} // namespace SrpEngine::Modules
