/*
 * Fits particle and mesh renderers into a window by changing their layer, orders and materials.
 * `OnCreate` collects the renderers, and `Take` notes their former looks while there is a canvas
 * above, or returns them if there is none. Alpha, clipping, soft masks and the depth test all
 * reach the materials through `EachMaterial`, which makes copies at its first use. The setters
 * therefore return early when nothing changes, which also spares those copies. Hiding puts the
 * orders back, and the remaining looks return on destruction.
 */
#include "ui/windows/UIEffect.h"

#include "core/host/scripts/ActiveMonitor.h"
#include "core/scene/GameLayers.h"
#include "engine/platform/Time.h"
#include "engine/scene/AfterCopy.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "render/looks/MaterialMgr.h"
#include "ui/effects/SoftMask.h"

#include <algorithm>

namespace Client {

ENGINE_DESCRIBE(UIEffect) {
    type.Field("IsIgnoreTimeScale", &UIEffect::IsIgnoreTimeScale)
        .Field("isOffZTest", &UIEffect::isOffZTest)
        .Field("orderOffset", &UIEffect::orderOffset);
    CopyNotes(&UIEffect::shownAlpha, &UIEffect::isClipped, &UIEffect::isSoftlyClipped); // as the copied materials say
}

// Changes copies, never materials that are shared with others.
template <class F> void UIEffect::EachMaterial(F change) {
    // Copies are made once, by whichever change comes first. An effect that needs no change keeps
    // its shared materials.
    const bool isFirst = !std::exchange(hasCopies, true);
    for (const OrderedRenderer& one : renderers) {
        if (!one.renderer) continue;
        if (isFirst) MaterialMgr::Instance().GetClonedMaterials(one.renderer.Get());
        for (const Ref<Material>& material : one.renderer->GetMaterials())
            if (material) change(*material);
    }
}

void UIEffect::Take() {
    if (!GetCanvas()) return GiveBack(); // it flies about in the scene
    for (OrderedRenderer& one : renderers) {
        if (!one.renderer) continue;
        // The former order is noted in the entry, for sorting here and for `OnDisable`, which puts
        // it back.
        one.order = FormerLooks::Take(*one.renderer, *this).order;
        one.renderer->sceneObject->layer = GameLayers::UIEffect1;
    }
    std::ranges::stable_sort(renderers, {}, &OrderedRenderer::order);
}

void UIEffect::GiveBack() {
    for (const OrderedRenderer& one : renderers)
        if (one.renderer) FormerLooks::GiveBack(*one.renderer, *this);
}

void UIEffect::OnCreate() {
    // The 0 is filled in by `Take`, which reads the real order.
    for (Renderer* renderer : GetComponentsInChildren<Renderer>(true)) renderers.push_back({renderer, 0});
    Take();
}

void UIEffect::TakeCopies(std::span<Renderer* const> copies) {
    if (!IsCreated()) return; // they are found later
    for (Renderer* copy : copies)
        if (!std::ranges::count(renderers, copy, [](const auto& one) { return one.renderer.Get(); })) renderers.push_back({copy, 0});
    Take();
    groupCanvas = OverrideOrderGroupMgr::Instance().AddToGroup(*this);
}

void UIEffect::OnEnable() {
    ActiveMonitor::Record(*sceneObject, true, "UIEffect");
    RendererHost::OnEnable();
    UpdateAlpha();
    // Applies the stored flag again, since one that was set before creation has reached no
    // material yet.
    SetIsOffZTest(isOffZTest);
    JoinSoftMask(GetComponentInParent<SoftMask>(true));
}

void UIEffect::OnDisable() {
    ActiveMonitor::Record(*sceneObject, false, "UIEffect");
    RendererHost::OnDisable();
    // Orders go back just where this host still holds the looks. Without a canvas, `Take` has
    // returned them already.
    for (const OrderedRenderer& one : renderers)
        if (one.renderer && FormerLooks::IsWith(*one.renderer, *this)) one.renderer->sortingOrder = one.order;
    SetClipRect({}, false);
    JoinSoftMask(nullptr);
}

void UIEffect::OnDestroy() {
    RendererHost::OnDestroy();
    GiveBack();
}

void UIEffect::OnParentChanged() {
    RendererHost::OnParentChanged();
    Take();
    if (IsActive()) JoinSoftMask(GetComponentInParent<SoftMask>(true));
}

void UIEffect::SetIsOffZTest(bool is) {
    isOffZTest = is;
    if (is && IsCreated()) EachMaterial([](Material& material) { material.SetInt("_ZTest", 8); });
}

int UIEffect::SetOverrideOrder(int order, int maxOrder) {
    if (IsActive()) OrderedRenderer::Spread(renderers, order, maxOrder - 1, orderOffset);
    return OrderedRenderer::CountSteps(renderers); // even if it is hidden, as others of its name share its turn
}

// `Simulate` pauses a system, so `Play` must follow.
void UIEffect::OnFrame() {
    if (!IsIgnoreTimeScale || std::abs(Time::timeScale) >= 1e-6) return;
    for (const OrderedRenderer& one : renderers) {
        auto* system = one.renderer ? one.renderer->GetComponent<ParticleSystem>() : nullptr;
        // Systems that have stopped are left alone, or `Play` below would start them again.
        if (!system || !system->IsPlaying()) continue;
        system->Simulate(Time::GetUnscaledDeltaTime(), false, false);
        system->Play(false);
    }
}

// Multiplies the alpha of the enabled groups from here up to the root: groups of 0.5 and 0.8 give
// 0.4. Runs each late frame, as groups can fade without telling anyone.
void UIEffect::UpdateAlpha() {
    float alpha = 1;
    for (const Transform* above = transform; above; above = above->GetParent())
        if (const auto* group = above->GetComponent<CanvasGroup>(); group && group->GetEnabled()) alpha *= group->alpha;
    // `shownAlpha` starts at 1, so an effect in a fully visible window gets no copies for this.
    if (std::exchange(shownAlpha, alpha) == alpha) return;
    EachMaterial([&](Material& material) { material.SetFloat("_AlphaMultiplier", alpha); });
}

// Masks.

void UIEffect::Cull(const Rect& rect, bool isValid) {
    const bool wasCulled = IsCulled();
    MaskableGraphic::Cull(rect, isValid);
    // Renderers are touched just when the culled state flips, not at each call.
    if (IsCulled() == wasCulled) return;
    for (const OrderedRenderer& one : renderers)
        if (one.renderer) FormerLooks::SetHidden(*one.renderer, IsCulled(), *this);
}

void UIEffect::OnClipChanged() {
    const std::optional<Vector4> area = GetClipArea();
    // Goes on without an area if one was shown before, as the keyword has to be switched off once.
    if (!area && !isClipped) return;
    isClipped = area.has_value();
    EachMaterial([&](Material& material) {
        material.SetKeyword("ENABLE_POST_EFFECT", isClipped);
        if (!area) return;
        material.SetFloat("_PostEffectType", 64);
        material.SetVector("_ClipRect", *area);
    });
}

void UIEffect::JoinSoftMask(SoftMask* mask) {
    if (mask && softMask == mask) return;
    // The old mask is left before the new one is joined, so that no two masks write to the same
    // materials. Without a new one, the neutral scale of 1 and offset of 0 go in along with the
    // missing texture.
    if (softMask) softMask->RemoveEffect(*this);
    softMask = mask;
    if (mask)
        mask->AddEffect(*this);
    else
        SetSoftMaskData(nullptr, {1, 1, 0, 0}, {});
}

void UIEffect::SetSoftMaskData(Texture* texture, const Vector4& softMaskSt, const Vector4& rect) {
    if (!texture && !isSoftlyClipped) return;
    // Must be set before `SetSoftMaskRect` is called at the end, which ignores the rectangle while
    // there is no soft clipping.
    isSoftlyClipped = texture;
    EachMaterial([&](Material& material) {
        material.SetKeyword("ENABLE_SOFT_CLIP", isSoftlyClipped);
        material.SetTexture("_ClipTex", texture);
        material.SetTextureScale("_ClipTex", {softMaskSt.x, softMaskSt.y});
        material.SetTextureOffset("_ClipTex", {softMaskSt.z, softMaskSt.w});
    });
    SetSoftMaskRect(rect);
}

void UIEffect::SetSoftMaskRect(const Vector4& rect) {
    if (isSoftlyClipped) EachMaterial([&](Material& material) { material.SetVector("_ClipArea", rect); });
}

} // namespace Client
