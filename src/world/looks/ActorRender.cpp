/*
 * Controls how a figure is drawn: its material set, keywords, post effect, main texture, shadows
 * and culling. The described list is turned into groups, one for each renderer, and the other
 * methods work through these. Looks are kept in fields as well as written to the materials,
 * because a change of material set would lose them; `SetMaterialQuality` therefore ends in
 * `ShowAll`, which writes them again. `ResumeSharedMaterials` instead forgets them. `OnFrame`
 * advances dissolve, fade and blink.
 */
#include "world/looks/ActorRender.h"

#include "core/scene/GameLayers.h"
#include "engine/graphics/Shader.h"
#include "engine/object/text/Text.h"
#include "engine/particles/ParticleSystemRenderer.h"
#include "engine/platform/Debug.h"
#include "render/modules/SRPActor.h"

#include <algorithm>

namespace Client {

using SrpEngine::Modules::SRPActor;

void ActorRender::RenderItem::Describe(TypeBuilder<RenderItem>& type) {
    type.Field("renderer", &RenderItem::renderer)
        .Field("pbrMaterial", &RenderItem::pbrMaterial)
        .Field("uiMaterial", &RenderItem::uiMaterial)
        .Field("lowMaterial", &RenderItem::lowMaterial)
        .Field("notCastShadow", &RenderItem::notCastShadow);
}
ENGINE_DESCRIBE(ActorRender) {
    type.Field("renderList", &ActorRender::renderList);
    AfterCopy<ActorRender, &ActorRender::TakeOver>();
}

void ActorRender::TakeOver(const ActorRender& source, const Copies& copies) {
    materialQuality = source.materialQuality;
    isHdTexture = source.isHdTexture, isReceiveShadow = source.isReceiveShadow, isLerpProbe = source.isLerpProbe;
    isCastShadow = source.isCastShadow;
    postEffectType = source.postEffectType, postEffectParams = source.postEffectParams;
    overrideMainTex = source.overrideMainTex;
    dissolve = source.dissolve, fade = source.fade, blink = source.blink;
    isCulled = source.isCulled;
    isDisableAllAttachEffect = source.isDisableAllAttachEffect, effectQualityBias = source.effectQualityBias;
    // What follows only translates replaced textures to the copy's materials, so without any there
    // is nothing left to do.
    if (source.mainTextures.empty()) return;
    for (const RenderItemGroup& group : *source.renderGroupList) {
        Renderer* renderer = copies.Of(group.renderer);
        if (!renderer) continue;
        MaterialMgr::KeepLooks(*renderer, *group.renderer, copies); // its turn may come later
        const auto &before = group.renderer->GetSharedMaterials(), &now = renderer->GetSharedMaterials();
        // Materials are matched by slot: one that sits in slot 1 of the source's renderer stands
        // for whatever sits in slot 1 of the copy's. Without this, a later `ResetMainTexture` on
        // the copy would reach for the source's materials.
        for (const auto& [material, texture] : source.mainTextures)
            if (const auto slot = std::ranges::find(before, material, &Ref<Material>::Get); slot != before.end())
                mainTextures.push_back({now[static_cast<size_t>(slot - before.begin())], texture});
    }
}

// Parts of the figure.

const std::vector<ActorRender::RenderItemGroup>& ActorRender::GetRenderGroupList() {
    // Built on first use and then kept. `TakeOver` leaves it out, since the source's groups name
    // the source's renderers.
    if (!renderGroupList) renderGroupList = MakeGroups();
    return *renderGroupList;
}

// Entries that share a renderer become its material slots, in list order. Entries A, B, A give two
// groups, and that of A has two materials in each of its three sets. An entry without a renderer
// is logged and skipped.
std::vector<ActorRender::RenderItemGroup> ActorRender::MakeGroups() const {
    std::vector<RenderItemGroup> groups;
    for (size_t i = 0; i < renderList.size(); ++i) {
        const RenderItem& item = renderList[i];
        if (!item.renderer) {
            Debug::LogError("[ActorRender] " + GetName() + " has empty renderer at index = " + std::to_string(i) + "!");
            continue;
        }
        auto group = std::ranges::find(groups, item.renderer, &RenderItemGroup::renderer);
        // The group takes `notCastShadow` from the first entry of its renderer; later entries add
        // materials only.
        if (group == groups.end()) group = groups.insert(group, {.notCastShadow = item.notCastShadow, .renderer = item.renderer});
        group->pbrMaterials.push_back(item.pbrMaterial);
        group->uiMaterials.push_back(item.uiMaterial);
        group->lowMaterials.push_back(item.lowMaterial);
    }
    return groups;
}

std::vector<Renderer*> ActorRender::GetRenderers() {
    std::vector<Renderer*> renderers;
    for (const RenderItemGroup& group : GetRenderGroupList()) renderers.push_back(group.renderer.Get());
    return renderers;
}

std::vector<SkinnedMeshRenderer*> ActorRender::GetSkinnedMeshRenderers() {
    // The search is done once, but dead renderers are filtered out on each call, so callers get
    // usable pointers.
    if (!skinnedMeshRenderers) {
        skinnedMeshRenderers.emplace();
        for (Renderer* renderer : GetRenderers())
            if (auto* skinned = Cast<SkinnedMeshRenderer>(renderer)) skinnedMeshRenderers->push_back(skinned);
    }
    std::vector<SkinnedMeshRenderer*> alive;
    for (const auto& renderer : *skinnedMeshRenderers)
        if (renderer) alive.push_back(renderer.Get());
    return alive;
}

void ActorRender::SetSkinBoneWeight(SkinQuality quality) {
    for (SkinnedMeshRenderer* renderer : GetSkinnedMeshRenderers()) {
        // Renderers with this in their name stay at one bone, whatever quality is asked for. The
        // match is case-sensitive.
        const bool isStiff = renderer->GetName().find("bantou") != std::string::npos;
        renderer->quality = isStiff ? SkinQuality::Bone1 : quality;
    }
}

Animator* ActorRender::GetAnimator() {
    if (!animator) animator = GetComponentInChildren<Animator>();
    return animator->Get();
}

// Materials.

void ActorRender::SetMaterialQuality(int quality) {
    using Rendering::ReflectionProbeUsage;
    if (quality == materialQuality) return;
    materialQuality = quality;
    // Decided by the end of the shader's name, in any case. An empty material counts as not PBR.
    const auto isPbr = [](const Ref<Material>& material) {
        const Shader* shader = material ? material->GetShader() : nullptr;
        return shader && ToLower(shader->GetName()).ends_with("_pbr");
    };
    for (const RenderItemGroup& group : GetRenderGroupList()) {
        if (!group.renderer) continue;
        group.renderer->SetEnabled(true);
        // The quality is an index into this order: 0 is PBR, 1 is UI, 2 is low. Any other value is
        // logged for each renderer, which then keeps the materials it has.
        const std::vector<Ref<Material>>* const sets[] = {&group.pbrMaterials, &group.uiMaterials, &group.lowMaterials};
        if (quality < 0 || quality >= static_cast<int>(std::size(sets))) {
            Debug::LogError("[ActorRender] No materials setting for materialQuality == " + std::to_string(quality) + "!");
            continue;
        }
        MaterialMgr::Instance().SetSharedMaterials(group.renderer.Get(), *sets[quality]);
        // One PBR material in the set is enough to turn reflection probes on for the whole
        // renderer.
        group.renderer->reflectionProbeUsage =
            std::ranges::any_of(*sets[quality], isPbr) ? ReflectionProbeUsage::Simple : ReflectionProbeUsage::Off;
    }
    // The new materials know nothing of the looks set so far, so these are written again.
    ShowAll();
}

void ActorRender::SetMaterialFloat(int property, float value) {
    PerMaterialAction([&](Material& material) {
        // The sets mix shaders, and not each of them has to know the property.
        if (material.HasProperty(property)) material.SetFloat(property, value);
    });
}

void ActorRender::SetMaterialKeyword(const std::string& keyword, bool enable) {
    PerMaterialAction([&](Material& material) { material.SetKeyword(keyword, enable); });
}

void ActorRender::Switch(Keyword& keyword, bool on, bool force) {
    // `isOn` is empty until the first switch and then equals neither value, so the first call gets
    // through even when it asks for off.
    if (keyword.isOn == on && !force) return;
    keyword.isOn = on;
    SetMaterialKeyword(keyword.name, on);
}

void ActorRender::SetPostEffect(int type, const Vector4& parameters) {
    // Only the type is compared: the same type with other parameters changes nothing.
    // `SetIsMultiColor` gets round this by resetting the type first.
    if (type == postEffectType) return;
    postEffectType = type;
    postEffectParams = parameters;
    PerMaterialAction([&](Material& material) {
        ShowPostEffect(material);
        dissolve.Show(material); // which takes its place meanwhile
    });
}

void ActorRender::ShowPostEffect(Material& material) const {
    // Switching off clears the keyword alone; the type and parameters may stay in the material, as
    // they are written again when an effect starts.
    material.SetKeyword("ENABLE_POST_EFFECT", postEffectType > None);
    if (postEffectType <= None) return;
    material.SetFloat("_PostEffectType", static_cast<float>(postEffectType));
    material.SetVector("_PostEffectParam", postEffectParams);
}

void ActorRender::SetIsMultiColor(bool isMultiColor, const Color& color) {
    const Vector4 parameters{color.r, color.g, color.b, color.a};
    const bool isNow = postEffectType == MultiColor;
    // Leaves early if this colour is already shown, with a tolerance of 1e-5 on the distance
    // between colours. Switching off acts only on the multicolour effect, so another post effect
    // that is running stays.
    if (isMultiColor ? isNow && (postEffectParams - parameters).SqrMagnitude() < 1e-10f : !isNow) return;
    if (isMultiColor) postEffectType = None; // so that the new colour counts
    SetPostEffect(isMultiColor ? MultiColor : None, parameters);
}

void ActorRender::SetMainTexture(Texture* texture) {
    overrideMainTex = texture;
    std::erase_if(mainTextures, [](const ReplacedTexture& one) { return !one.material; });
    PerMaterialAction([&](Material& material) {
        // A texture is remembered the first time its material is changed. If A is replaced by B
        // and then by C, the entry still holds A, and `ResetMainTexture` brings back A rather than
        // B.
        if (!std::ranges::count(mainTextures, &material, [](const auto& one) { return one.material.Get(); }))
            mainTextures.push_back({&material, material.GetMainTexture()});
        material.SetMainTexture(texture);
    });
}

void ActorRender::ResetMainTexture() {
    overrideMainTex = nullptr;
    for (const ReplacedTexture& one : std::exchange(mainTextures, {}))
        if (one.material) one.material->SetMainTexture(one.texture.Get());
}

void ActorRender::ShowAll() {
    const bool hasKeyword = isHdTexture.isOn || isReceiveShadow.isOn || isLerpProbe.isOn;
    if (hasKeyword || postEffectType > None || dissolve.IsShown() || fade.IsShown() || blink.IsShown())
        PerMaterialAction([&](Material& material) {
            // A keyword that was never switched keeps the material's own setting, while one that
            // was switched off is written as off.
            for (const Keyword& keyword : {isHdTexture, isReceiveShadow, isLerpProbe})
                if (keyword.isOn) material.SetKeyword(keyword.name, *keyword.isOn);
            if (postEffectType > None) ShowPostEffect(material);
            dissolve.Show(material);
            fade.Show(material);
            blink.Show(material);
        });
    // Goes through `SetMainTexture` so that the textures of the new materials are remembered as
    // well.
    if (overrideMainTex) SetMainTexture(overrideMainTex.Get());
}

void ActorRender::ResumeSharedMaterials(bool dispose) {
    for (Renderer* renderer : GetRenderers()) MaterialMgr::Instance().ResumeSharedMaterials(renderer, dispose);
    // The changed materials are given up, so the state is dropped and not undone on them.
    // `materialQuality` stays, and asking for the same quality again does nothing.
    for (Keyword* keyword : {&isHdTexture, &isReceiveShadow, &isLerpProbe}) keyword->isOn.reset();
    postEffectType = None;
    overrideMainTex = nullptr;
    mainTextures.clear();
    dissolve.Forget();
    fade.Forget();
    blink.Forget();
}

void ActorRender::StopAllRenderEffects() {
    dissolve.Stop();
    fade.Stop();
    blink.Stop();
}

void ActorRender::OnFrame() {
    dissolve.Update();
    fade.Update();
    blink.Update();
}

// Shadows, culling, levels of detail.

// Figures on all other layers are shown by a window, whose camera would lose them, or hidden.
static bool IsOfWorld(int layer) {
    const bool isOfScreens = layer == GameLayers::UI || (layer >= GameLayers::UI3D && layer <= GameLayers::UIScene);
    return layer <= GameLayers::CastShadow && !isOfScreens;
}

void ActorRender::SetIsCastShadow(bool cast, bool force) {
    constexpr uint32_t shadowLayer = 4;
    if (isCastShadow == cast && !force) return;
    isCastShadow = cast;
    for (const RenderItemGroup& group : GetRenderGroupList()) {
        if (!group.renderer) continue;
        Renderer& renderer = *group.renderer;
        // Particles and groups marked `notCastShadow` do not cast, even when the figure does.
        const bool casts = cast && !group.notCastShadow && !Cast<ParticleSystemRenderer>(&renderer);
        renderer.shadowCastingMode = casts ? Rendering::ShadowCastingMode::On : Rendering::ShadowCastingMode::Off;
        // Renderers on a screen or hidden layer keep it, so a change of shadows does not bring a
        // culled figure back into view.
        if (int& layer = renderer.sceneObject->layer; IsOfWorld(layer)) layer = casts ? GameLayers::CastShadow : GameLayers::Default;
        // Touches one bit and leaves the others: a mask of 1 becomes 5 with shadows and 1 again
        // without.
        renderer.renderingLayerMask = casts ? renderer.renderingLayerMask | shadowLayer : renderer.renderingLayerMask & ~shadowLayer;
    }
}

template <class F> void ActorRender::EachAttachEffect(F&& visit) {
    // Gathered at the first visit and kept; effects destroyed since then are skipped below.
    if (!allAttachEffects) {
        allAttachEffects.emplace();
        for (SceneObjectAttach* effect : GetComponentsInChildren<SceneObjectAttach>(true)) allAttachEffects->push_back(effect);
    }
    for (const auto& effect : *allAttachEffects)
        if (effect) visit(*effect);
}

void ActorRender::SetIsCulled(bool culled) {
    if (culled == isCulled) return;
    isCulled = culled;
    for (const RenderItemGroup& group : GetRenderGroupList()) {
        if (!group.renderer) continue;
        int& layer = group.renderer->sceneObject->layer;
        // Culling moves renderers to another layer and leaves them enabled. `Invisible` has to be
        // let through here, or a culled figure could not return. It returns on `CastShadow`,
        // whichever world layer it came from.
        if (IsOfWorld(layer) || layer == GameLayers::Invisible) layer = culled ? GameLayers::Invisible : GameLayers::CastShadow;
    }
    EachAttachEffect([&](SceneObjectAttach& effect) { effect.SetIsDisableEffect(culled); });
    if (auto* actor = GetComponent<SRPActor>()) actor->SetEnable(!culled);
}

void ActorRender::SetIsDisableAllAttachEffects(bool disable, int bias) {
    if (disable == isDisableAllAttachEffect && bias == effectQualityBias) return;
    isDisableAllAttachEffect = disable;
    effectQualityBias = bias;
    EachAttachEffect([&](SceneObjectAttach& effect) { effect.SetIsSceneOptimize(disable, bias); });
}

void ActorRender::ForceSetLodMode(bool highMesh, bool lowMesh) {
    // The two flags are not stored here, so without an `SRPActor` the call has no effect, now or
    // later.
    if (auto* actor = GetComponent<SRPActor>()) {
        actor->SetForceUseHighMesh(highMesh);
        actor->SetForceUseLowMesh(lowMesh);
    }
}

} // namespace Client
