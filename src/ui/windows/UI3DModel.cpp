/*
 * Draws figures and their effects among the elements of a window, and hands their looks back when
 * they leave. Switching on collects the renderers and attachments below the object. `Take` notes
 * the former looks of a renderer and gives it copied materials and a layer, then `Arrange` sorts
 * the list and joins the order group of the window. Orders come in through `SetOverrideOrder`,
 * while grey and clipping go into the copied materials through `ShowState`. `OnFrame` picks up
 * attachments that have loaded since and sweeps out what has moved away. All these paths work on
 * the one list `renderers`.
 */
#include "ui/windows/UI3DModel.h"

#include "core/host/scripts/ActiveMonitor.h"
#include "core/scene/GameLayers.h"
#include "engine/graphics/renderers/TrailRenderer.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/particles/ParticleSystemRenderer.h"
#include "engine/platform/Time.h"
#include "engine/scene/AfterCopy.h"
#include "engine/ui/graphics/Mask.h"
#include "render/looks/MaterialMgr.h"
#include "render/modules/SRPActor.h"

#include <algorithm>

namespace Client {

using Game::SceneObjectAttach;
using SrpEngine::Modules::SRPActor;
using SrpEngine::Modules::SRPEffect;

ENGINE_DESCRIBE(UI3DModel) {
    type.Field("isSupportMask", &UI3DModel::isSupportMask)
        .Field("isSupportClip", &UI3DModel::isSupportClip)
        .Field("_noOrderOverride", &UI3DModel::_noOrderOverride)
        .Field("_overrideLayer", &UI3DModel::_overrideLayer);
    CopyNotes(&UI3DModel::isGray, &UI3DModel::animated, &UI3DModel::clearMask);
}
void UI3DModel::Animated::Describe(TypeBuilder<Animated>& type) { type.Field("figure", &Animated::figure).Field("mode", &Animated::mode); }

// What it shows.

void UI3DModel::ChooseLayer(Renderer& renderer) const {
    // An override of 0 or more wins even over the terrain layer. Without one, terrain stays where
    // it is.
    int& layer = renderer.sceneObject->layer;
    const bool isEffect = Cast<ParticleSystemRenderer>(&renderer) || Cast<TrailRenderer>(&renderer);
    if (_overrideLayer >= 0)
        layer = _overrideLayer;
    else if (layer != GameLayers::UI3DTerrain)
        layer = isEffect ? GameLayers::UI3DEffect : GameLayers::UI3D;
}

// May run again over the same tree, as `CheckAttaches` does: known renderers get no second entry.
// Queues are numbered across the whole list, so `Arrange` waits until all renderers are in. The
// state comes last, so that new material copies get it too.
void UI3DModel::Take(const SceneObject& object) {
    for (Renderer* renderer : object.GetComponentsInChildren<Renderer>(true)) Take(*renderer);
    Arrange();
    ShowState();
}

void UI3DModel::Take(Renderer& renderer) {
    constexpr int aboveFigures = 60000;
    // Looked up before anything is added, since a second entry would take up a second place in the
    // order.
    const bool isKnown = std::ranges::count(renderers, &renderer, [](const auto& one) { return one.renderer.Get(); });
    FormerLooks& former = FormerLooks::Take(renderer, *this);
    former.hasMaterialsOfWindow = true;
    ChooseLayer(renderer);
    MaterialMgr::Instance().GetClonedMaterials(&renderer);
    // Particles sort behind meshes as long as former orders stay below 60000: a mesh of order 5
    // keeps 5, while particles of order 3 get 60003. The former order counts here, not the one
    // that the window may have set since.
    if (!isKnown) renderers.push_back({&renderer, former.order + (renderer.GetComponent<ParticleSystem>() ? aboveFigures : 0)});
}

void UI3DModel::Arrange() {
    // The sort is stable, so renderers of equal order stay in the sequence in which they were
    // found.
    std::ranges::stable_sort(renderers, {}, &OrderedRenderer::order);
    if (!_noOrderOverride) SpreadQueues();
    groupCanvas = OverrideOrderGroupMgr::Instance().AddToGroup(*this);
}

// Undoes only what this window does: if scripts have changed the figure, too, its copy looks so.
void UI3DModel::GiveOwnLooks(Renderer& copy) const {
    const auto shared = MaterialMgr::Instance().GetSharedMaterials(&copy);
    const std::vector<Ref<Material>>& own = copy.GetMaterials();
    // The two lists can differ in length, so the loop stops at the shorter one.
    for (size_t slot = 0; slot < std::min(own.size(), shared.size()); ++slot) {
        if (!own[slot] || !shared[slot]) continue;
        own[slot]->SetRenderQueue(shared[slot]->GetRenderQueue());
        // The keyword is put back just while a cut or grey of this window has turned it on.
        if (HasEffect()) own[slot]->SetKeyword("ENABLE_POST_EFFECT", shared[slot]->IsKeywordEnabled("ENABLE_POST_EFFECT"));
    }
}

void UI3DModel::AddCopy(Renderer& copy, const Renderer& source) {
    OrderedRenderer::AddCopy(renderers, copy, source);
    if (HasEffect()) ShowState(copy);
}

void UI3DModel::TakeCopies(std::span<Renderer* const> copies) {
    if (!IsActive()) return; // they are found later
    for (Renderer* copy : copies) Take(*copy);
    // Runs once after all copies are in, as old and new renderers share one numbering of queues.
    Arrange();
    for (Renderer* copy : copies)
        if (HasEffect()) ShowState(*copy);
}

// Cameras of screens draw no solid things, so all queues are raised to transparent ones. Their order stays the same.
void UI3DModel::SpreadQueues() const {
    struct Lifted {
        Material* material;
        int queue;
    };
    std::vector<Lifted> lifted;
    for (const OrderedRenderer& one : renderers) {
        if (!one.renderer) continue;
        const auto copies = MaterialMgr::Instance().GetClonedMaterials(one.renderer.Get());
        // Queues are read from the shared materials, because those of the copies may have been
        // raised by an earlier pass.
        const auto shared = MaterialMgr::Instance().GetSharedMaterials(one.renderer.Get());
        for (size_t slot = 0; slot < std::min(copies.size(), shared.size()); ++slot)
            if (copies[slot] && shared[slot]) lifted.push_back({copies[slot].Get(), shared[slot]->GetRenderQueue()});
    }
    std::ranges::stable_sort(lifted, {}, &Lifted::queue);
    // Equal queues share a step and gaps close: 2000, 2000, 2450 and 3000 become 3000, 3000, 3001
    // and 3002.
    int queue = 2999, former = 0;
    for (const Lifted& one : lifted) {
        if (std::exchange(former, one.queue) != one.queue) ++queue;
        one.material->SetRenderQueue(queue);
    }
}

void UI3DModel::ShowState() const {
    for (const OrderedRenderer& one : renderers)
        if (one.renderer) ShowState(*one.renderer);
}

void UI3DModel::ShowState(Renderer& renderer) const {
    constexpr int grey = 2, cut = 64;
    for (const Ref<Material>& material : renderer.GetMaterials()) {
        if (!material) continue;
        // Both bits can be set at once: cut and grey together give 66. With neither, the value is
        // 0 and the keyword below goes off as well.
        material->SetInt("_PostEffectType", (clipArea ? cut : 0) | (isGray ? grey : 0));
        if (clipArea) material->SetVector("_ClipRect", *clipArea);
        material->SetKeyword("ENABLE_POST_EFFECT", HasEffect());
    }
}

int UI3DModel::SetOverrideOrder(int order, int maxOrder) {
    // Comes first, so that renderers which have left take up no steps and don't count in the
    // result.
    Sweep();
    if (_noOrderOverride || renderers.empty()) return 0;
    // The last order is held back for the canvas that clears the depth: with a `maxOrder` of 20,
    // the figures get 19 as their limit and the canvas gets 20.
    OrderedRenderer::Spread(renderers, order, maxOrder - 1);
    // Clears the depth of the figures, so that they do not cut those of the windows above.
    if (Transform* clear = groupCanvas ? groupCanvas->transform->Find("UIClearZDepth") : nullptr) {
        clear->sceneObject->SetActive(true);
        if (auto* canvas = clear->GetComponent<Canvas>()) {
            canvas->SetOverrideSorting(true);
            canvas->sortingOrder = maxOrder;
        }
    }
    return OrderedRenderer::CountSteps(renderers);
}

// Figures that come and go.

void UI3DModel::OnAddSceneobject(SceneObject* targetObj) {
    // The figure must already stand below this object, or the next `Sweep` drops its renderers
    // again.
    if (!targetObj) return;
    if (IsAwake()) { // else they are found later
        Take(*targetObj);
        TakeAttaches(*targetObj);
    }
    if (auto* animator = targetObj->GetComponentInChildren<Animator>(true)) {
        // The mode is noted once per figure. A second call would otherwise note `AlwaysAnimate`,
        // set just below, as the former mode.
        if (!std::ranges::count(animated, targetObj, [](const Animated& one) { return one.figure.Get(); }))
            animated.push_back({targetObj, animator->cullingMode});
        animator->cullingMode = AnimatorCullingMode::AlwaysAnimate;
    }
    if (auto* effect = targetObj->GetComponent<SRPEffect>()) effect->DisableOptimizeInUI();
    if (auto* actor = targetObj->GetComponent<SRPActor>()) actor->SetForceUseHighMesh(true);
}

// Undoes what `TakeAttaches` and `CheckAttaches` have set on an attachment: its layer and the
// switched-off optimising of its effect.
static void Release(SceneObjectAttach& attach) {
    attach.SetAttachLayer(-1);
    if (auto* effect = attach.GetComponentInChildren<SRPEffect>(true)) effect->ResumeOptimizeInUI();
}

// Doesn't ask where the figure stands, so it can be called before or after the figure is moved
// out. Loaded attachments are no longer in `attaches`, which is why they are looked up in the
// figure itself.
void UI3DModel::OnRemoveSceneObject(SceneObject* targetObj) {
    if (!targetObj) return;
    for (Renderer* renderer : targetObj->GetComponentsInChildren<Renderer>(true)) {
        FormerLooks::GiveBack(*renderer, *this);
        std::erase_if(renderers, [&](const OrderedRenderer& one) { return one.renderer == renderer; });
    }
    for (SceneObjectAttach* attach : targetObj->GetComponentsInChildren<SceneObjectAttach>(true)) {
        Release(*attach);
        std::erase(attaches, attach);
    }
    // The mode is put back before the entry goes. The erasing that follows also drops entries
    // whose figure no longer exists.
    for (const Animated& one : animated)
        if (auto* animator = one.figure == targetObj ? targetObj->GetComponentInChildren<Animator>(true) : nullptr)
            animator->cullingMode = one.mode;
    std::erase_if(animated, [&](const Animated& one) { return !one.figure || one.figure == targetObj; });
    if (auto* effect = targetObj->GetComponent<SRPEffect>()) effect->ResumeOptimizeInUI();
    if (auto* actor = targetObj->GetComponent<SRPActor>()) actor->SetForceUseHighMesh(false);
}

void UI3DModel::TakeAttaches(const SceneObject& object) {
    for (SceneObjectAttach* attach : object.GetComponentsInChildren<SceneObjectAttach>(true)) {
        attach->SetAttachLayer(_overrideLayer);
        if (!std::ranges::count(attaches, attach)) attaches.push_back(attach);
    }
}

// The renderers of an attachment come with its loading, so the whole tree is taken again once at
// least one has loaded. Loaded ones leave the list and cause no further pass.
void UI3DModel::CheckAttaches() {
    const auto isLoaded = [](const WeakRef<SceneObjectAttach>& attach) {
        if (!attach || !attach->IsLoaded()) return false;
        if (auto* effect = attach->GetComponentInChildren<SRPEffect>(true)) effect->DisableOptimizeInUI();
        return true;
    };
    if (std::erase_if(attaches, isLoaded)) Take(*sceneObject);
}

// Forgets what has left without a call of `OnRemoveSceneObject`.
void UI3DModel::Sweep() {
    // A renderer now below another active window is dropped without giving its looks back, as that
    // window has them in hand. One below no window, or below a hidden one, gets them back here.
    // Destroyed renderers have no nearest window, so they are dropped too.
    std::erase_if(renderers, [this](const OrderedRenderer& one) {
        const auto* nearest = one.renderer ? one.renderer->GetComponentInParent<UI3DModel>(true) : nullptr;
        const bool isShown = nearest && nearest->IsActive(); // another window takes it only then
        if (one.renderer && !isShown) FormerLooks::GiveBack(*one.renderer, *this);
        return nearest != this;
    });
    std::erase_if(attaches,
                  [this](const auto& attach) { return !attach || attach->template GetComponentInParent<UI3DModel>(true) != this; });
}

void UI3DModel::OnFrame() {
    // Walking up the parents of all renderers is too much for each frame, so this runs about ten
    // times a second at most.
    if (Time::GetTime() - lastCheckChildTime < 0.1f) return;
    lastCheckChildTime = Time::GetTime();
    CheckAttaches();
    Sweep();
    if (clearMask) clearMask->transform->SetAsLastSibling(); // or it would end the mask before those that have come since
}

void UI3DModel::Clear() {
    // Must come first: it removes the entries whose object is gone, and the loops below use theirs
    // without a check.
    Sweep();
    for (const WeakRef<SceneObjectAttach>& attach : std::exchange(attaches, {})) Release(*attach);
    for (const OrderedRenderer& one : std::exchange(renderers, {})) FormerLooks::GiveBack(*one.renderer, *this);
    // With 0, the first frame after the next switching on needn't wait out the interval.
    lastCheckChildTime = 0;
    isGray = false;
    clipArea.reset();
}

void UI3DModel::OnEnable() {
    ActiveMonitor::Record(*sceneObject, true, "UI3DModel");
    RendererHost::OnEnable();
    Take(*sceneObject);
    TakeAttaches(*sceneObject);
    UpdateClearMask(true);
    // Raised last, so that the callback finds the figures taken and the mask in place.
    Raise(onEnableCallback);
}

void UI3DModel::OnDisable() {
    ActiveMonitor::Record(*sceneObject, false, "UI3DModel");
    RendererHost::OnDisable();
    Clear();
    UpdateClearMask(false);
    Raise(onDisableCallback);
}

void UI3DModel::OnParentChanged() {
    RendererHost::OnParentChanged();
    // The new parent may lie below another mask, or none. The old end of the mask is then
    // destroyed and another made where it is needed.
    if (IsActive()) UpdateClearMask(true);
}

// How it shows it.

void UI3DModel::SetIsGrey(bool is) {
    if (std::exchange(isGray, is) != is) ShowState();
}

void UI3DModel::SetOverrideLayer(int layer) {
    if (std::exchange(_overrideLayer, layer) == layer || !IsActive()) return; // else they are taken later
    for (Renderer* renderer : GetComponentsInChildren<Renderer>(true)) ChooseLayer(*renderer);
}

void UI3DModel::OnClipChanged() {
    // Without support the area counts as none, which also takes away a cut that is already shown.
    const std::optional<Vector4> area = isSupportClip ? GetClipArea() : std::nullopt;
    if (std::exchange(clipArea, area) != area) ShowState();
}

void UI3DModel::SetIsSupportClip(bool does) {
    isSupportClip = does;
    OnClipChanged();
}

void UI3DModel::SetIsSupportMask(bool does) {
    if (std::exchange(isSupportMask, does) == does) return;
    UpdateClearMask(IsActive());
    MarkMaterial();
}

// Elements below one mask share what ends it.
void UI3DModel::UpdateClearMask(bool isOn) {
    const Transform* parent = transform->GetParent();
    // The search starts at the parent. When this is off or has no support, the mask is null, and
    // the same lines below then remove what was made earlier.
    UI::Mask* mask = isOn && isSupportMask && parent ? parent->GetComponentInParent<UI::Mask>() : nullptr;
    const Transform* known = mask && mask->IsActive() ? mask->transform->Find("ClearMask") : nullptr;
    if (clearMask && (!known || clearMask->transform != known)) Destroy(std::exchange(clearMask, nullptr)->sceneObject);
    // An object of that name below the mask is either our own or that of another element, and one
    // is enough.
    if (!mask || !mask->IsActive() || known) return;
    const Ref<SceneObject> object = SceneObject::Make("ClearMask", mask->transform);
    auto* rectangle = object->AddComponent<RectTransform>();
    // Anchors at the corners and offsets of 0 stretch it over the whole mask, whatever size that
    // takes on.
    rectangle->SetAnchorMin({0, 0});
    rectangle->SetAnchorMax({1, 1});
    rectangle->SetOffsetMin({0, 0});
    rectangle->SetOffsetMax({0, 0});
    clearMask = object->AddComponent<ClearMaskGraphic>();
    clearMask->raycastTarget = false;
}

} // namespace Client
