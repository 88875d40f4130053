/*
 * Decides which renderers of an effect are drawn, by criteria that each own one bit. `Judge` and
 * `OnCullingInvoke` note per renderer which criteria failed, `usingCalcRenderingFlag` says which
 * ones count, and `UpdateRendererActive` combines both into two results: off everywhere, or left
 * out of one view by `Choose`. `Update` runs the criteria that the settings and the effect both
 * allow and returns a cost. `Withdraw` takes criteria back and clears their bits, so no old
 * verdict lingers.
 */
#include "render/modules/SRPEffect.h"

#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/particles/ParticleSystem.h"
#include "render/modules/Effects.h"
#include "render/modules/LayerBits.h"
#include "render/modules/SRPQualityUtility.h"
#include "render/pipeline/VukRenderPipelineAsset.h"
#include "render/pipeline/cameras/RendererVisibles.h"

#include <algorithm>

namespace SrpEngine::Modules {

void SRPEffect::RenderCullingItem::Describe(TypeBuilder<RenderCullingItem>& type) {
    type.Field("renderer", &RenderCullingItem::renderer).Field("size", &RenderCullingItem::size);
}

ENGINE_DESCRIBE(SRPEffect) {
    type.Field("assetMask", &SRPEffect::assetMask)
        .Field("cullingFlag", &SRPEffect::cullingFlag)
        .Field("cullingNear", &SRPEffect::cullingNear)
        .Field("screenSizeCulling", &SRPEffect::screenSizeCulling)
        .Field("cullingDistance", &SRPEffect::cullingDistance)
        .Field("prefabName", &SRPEffect::prefabName)
        .Field("cullingRendererList", &SRPEffect::cullingRendererList);
}

// Returns the first entry for a mask, or `defaults`.
template <class Item> static Item FindFor(AssetMaskFlag mask, const std::vector<Item>& items, const Item& defaults) {
    // The order of the entries matters, as a mask may match several. The result is a copy, so
    // `defaults` may be a temporary.
    const auto found = std::ranges::find_if(items, [mask](const Item& item) { return item.assetMask & mask; });
    return found == items.end() ? defaults : *found;
}

// Its lifetime.

void SRPEffect::OnCreate() {
    if (const VukRenderPipelineAsset* asset = SRPEngine::GetPipelineAsset()) SetQualityLevel(static_cast<int>(asset->quality.GetLevel()));
    // Effects on screens have their quality judged above, but are not added for updates and keep
    // their sorting orders.
    if (assetMask & AssetMaskFlag::UI) return;
    Effects::Instance().AddEffect(*this);
    if (!(assetMask & AssetMaskFlag::Scene)) Effects::Instance().TryUpateRendererOrder(*this);
}

void SRPEffect::OnEnable() {
    isActive = isDirtyCulling = true;
    Effects::Instance().OnEffectEnable(*this);
}

void SRPEffect::OnDisable() {
    isActive = false;
    ForgetView(); // it may begin again at another place
    Effects::Instance().OnEffectDisable(*this);
}

void SRPEffect::OnDestroy() {
    Effects::Instance().RemoveEffect(*this);
    // With an override of 0 no criterion counts, so every renderer is switched on again before it
    // is unregistered and none stays off if it outlives the effect.
    SetOverrideCalcRenderingFlag(0);
    for (const RenderCullingItem& item : cullingRendererList) RendererVisibles::UnRegister(item.renderer.Get());
}

// Which renderers show.

// These criteria only count for the main camera. What looks small there may be near another camera.
static constexpr int ofMainView = SRPEffect::ScreenSize | SRPEffect::QualityLod | SRPEffect::Distance | SRPEffect::AvageParticleSize;

// Costs 0 without a renderer, 5 if nothing changed and 10 if something did.
int SRPEffect::UpdateRendererActive(RenderCullingItem& item) {
    if (!item.renderer) return 0;
    // Forced-off is treated as failed for every renderer, so only its bit in the mask decides. An
    // override of 0 or more replaces the criteria in use: if `Quality` failed but the override is
    // 0, the renderer shows.
    const int failed =
        (item.failed | ForceRenderingOff) & (overrideCalcRenderingFlag < 0 ? usingCalcRenderingFlag : overrideCalcRenderingFlag);
    // A renderer that fails only `ScreenSize` stays on and is just left out of the main view; one
    // that fails `Quality` as well is also switched off.
    const bool isOff = failed & ~ofMainView, isLeftOut = failed & ofMainView;
    const bool wasLeftOut = std::exchange(item.isLeftOut, isLeftOut);
    if (item.isOff == isOff) return wasLeftOut == isLeftOut ? 5 : 10;
    item.isOff = isOff;
    RendererVisibles::SetForceRenderingOff(item.renderer.Get(), isOff, RendererVisibles::RenderingReason::Culling);
    auto* particles = item.renderer->GetComponent<ParticleSystem>();
    if (!particles) return 10;
    const bool beginsAgain = particles->main.loop || particles->main.cullingMode == ParticleCulling::Pause;
    // Switching off stores whether the particles should resume, which must be read before `Stop`.
    // Switching on stores false and gets the old value, so only what was playing starts again.
    // One-shot particles without the pause mode are not replayed.
    if (std::exchange(item.wasPlaying, isOff && beginsAgain && particles->IsPlaying())) particles->Play(false);
    if (isOff) particles->Stop(false);
    return 10;
}

void SRPEffect::Choose(ViewChoices& choices) const {
    if (!isActive) return;
    // Only the choice for this view changes, with all layer bits removed; the renderer itself is
    // untouched, so other cameras can still draw it.
    for (const RenderCullingItem& item : cullingRendererList)
        if (item.isLeftOut && item.renderer && item.renderer->GetEnabled() && item.renderer->sceneObject->IsActiveInHierarchy())
            LayerBits::LeaveOut(choices.For(*item.renderer), RenderingLayerMask{~0u});
}

int SRPEffect::UpdateAll() {
    int cost = 0;
    for (RenderCullingItem& item : cullingRendererList) cost += UpdateRendererActive(item);
    return cost;
}

// Applies a criterion to all renderers.
template <class F> int SRPEffect::Judge(CalcRenderingFlag criterion, F passes) {
    usingCalcRenderingFlag |= criterion;
    // `passes` is only called with a renderer present, so criteria may use it unchecked, as
    // `JudgeQuality` does.
    for (RenderCullingItem& item : cullingRendererList)
        if (item.renderer) item.failed = passes(item) ? item.failed & ~criterion : item.failed | criterion;
    return UpdateAll();
}

int SRPEffect::JudgeQuality(CalcRenderingFlag criterion, int level) {
    return Judge(criterion, [level](const RenderCullingItem& item) { return !SRPQualityUtility::IsTooMuch(*item.renderer, level); });
}

int SRPEffect::Withdraw(int criteria) {
    if (!(usingCalcRenderingFlag & criteria)) return 0;
    usingCalcRenderingFlag &= ~criteria;
    // Without this, `UpdateQualityLod` would find its level unchanged later and not judge the
    // criterion again.
    if (criteria & QualityLod) qualityLodLevel = 0;
    for (RenderCullingItem& item : cullingRendererList) item.failed &= ~criteria;
    return UpdateAll();
}

void SRPEffect::SetForceRendereringOff(bool forceRendereringOff) {
    usingCalcRenderingFlag = forceRendereringOff ? usingCalcRenderingFlag | ForceRenderingOff : usingCalcRenderingFlag & ~ForceRenderingOff;
    UpdateAll();
}

void SRPEffect::SetOverrideCalcRenderingFlag(int criteria) {
    overrideCalcRenderingFlag = criteria;
    UpdateAll();
}

void SRPEffect::SetOverrideQualityLevel(int level) {
    // A negative level returns to `qualityLevel`, which `SetQualityLevel` leaves alone during an
    // override; the next update brings it up to date.
    if (std::exchange(overrideQualityLevel, level) != level) JudgeQuality(Quality, level < 0 ? qualityLevel : level);
}

void SRPEffect::DisableOptimizeInUI() {
    SetForceRendereringOff(false);
    SetOverrideQualityLevel(0);
    SetOverrideCalcRenderingFlag(0);
}

// Both overrides end, but a forced-off state that `DisableOptimizeInUI` lifted does not come back.
void SRPEffect::ResumeOptimizeInUI() {
    SetOverrideQualityLevel(-1);
    SetOverrideCalcRenderingFlag(-1);
}

void SRPEffect::ForgetView() {
    RemoveBoxes();
    // Quality and forced-off stay, as they do not depend on the view.
    Withdraw(ofMainView);
    isDirtyCulling = true;
}

// Updates by `Effects`.

void SRPEffect::TakeSettings(const EffectSetting& setting) {
    isDirtyCulling = true;
    if (!setting.useCulling) RemoveBoxes();
    // Criteria that are still in use keep their verdicts until the next update, so renderers do
    // not flash up when settings change.
    Withdraw((setting.useCulling ? 0 : ScreenSize) | (setting.useQualityLod ? 0 : QualityLod) |
             (setting.useDistanceCulling ? 0 : Distance) | (setting.useAvageSizeCulling ? 0 : AvageParticleSize));
}

int SRPEffect::Update(const EffectSetting& setting, int level, const Vector3& eye) {
    // Comes before the check for activity, so a resting effect already has the right quality when
    // it is enabled.
    int cost = SetQualityLevel(level);
    if (!isActive || cullingRendererList.empty()) return cost;
    const float distance = Maths::Distance(eye, transform->GetPosition());
    if (setting.useCulling && cullingFlag & CullingFlag::ScreenSize) cost += UpdateBoxes(setting);
    if (setting.useDistanceCulling && cullingFlag & CullingFlag::Distance) cost += UpdateCullingDistance(setting, distance);
    if (setting.useAvageSizeCulling && cullingFlag & CullingFlag::ParticleAvageSize) cost += UpdatePartilceAvageSize(setting, distance);
    if (setting.useQualityLod && cullingFlag & CullingFlag::QualityLod) cost += UpdateQualityLod(setting, distance, level);
    return cost;
}

int SRPEffect::SetQualityLevel(int level) {
    if (overrideQualityLevel >= 0) return 0;
    // A bias of 1 turns level 2 into 1, and level 0 stays 0.
    level = std::clamp(level - qualityLevelBias, 0, 3);
    return std::exchange(qualityLevel, level) == level ? 0 : JudgeQuality(Quality, level);
}

int SRPEffect::UpdateBoxes(const EffectSetting& setting) {
    const Vector3 position = transform->GetPosition(), scale = transform->GetLossyScale();
    // The exchange must come first so that the flag is cleared even if the effect moved. An effect
    // at rest then costs 5 instead of about 100 per renderer.
    if (!std::exchange(isDirtyCulling, false) && position == oldPositionWS && scale == oldScaleWS) return 5;
    oldPositionWS = position, oldScaleWS = scale;
    // No renderer is updated here; the verdict arrives through `OnCullingInvoke`.
    usingCalcRenderingFlag |= ScreenSize;
    const CullingItem limits = FindFor(assetMask, setting.cullings, {.screenSizeCulling = -1});
    int cost = 1;
    for (size_t i = 0; i < cullingRendererList.size(); ++i) {
        RenderCullingItem& item = cullingRendererList[i];
        if (!item.renderer) continue;
        const Bounds bounds = item.renderer->GetBounds();
        // For anything but a mesh, the bounds give only the centre. A size of 4 under a scale of
        // 0.5 gives an extent of 1 on that axis.
        const Vector3 extents =
            Cast<MeshRenderer>(item.renderer.Get()) ? bounds.GetSize() : item.renderer->transform->GetLossyScale() * (item.size / 2);
        const BoundsCullings::Box box{{bounds.center, extents},
                                      cullingNear > 0 ? cullingNear : limits.cullingNear,
                                      screenSizeCulling > 0 ? screenSizeCulling : limits.screenSizeCulling};
        // The index `i` comes back as `param` in `OnCullingInvoke`, so the list must keep its
        // order while boxes exist.
        if (item.cullingId >= 0)
            BoundsCullings::Instance().UpdateCullingBounds(item.cullingId, box);
        else
            item.cullingId = BoundsCullings::Instance().AddCullingBounds(box, *this, static_cast<int>(i), true);
        cost += 100;
    }
    return cost;
}

void SRPEffect::RemoveBoxes() {
    for (RenderCullingItem& item : cullingRendererList) BoundsCullings::Instance().RemoveCullingBounds(std::exchange(item.cullingId, -1));
}

int SRPEffect::OnCullingInvoke(bool active, int param) {
    RenderCullingItem& item = cullingRendererList.at(static_cast<size_t>(param));
    item.failed = active ? item.failed & ~ScreenSize : item.failed | ScreenSize;
    return std::max(UpdateRendererActive(item), 1);
}

int SRPEffect::UpdateCullingDistance(const EffectSetting& setting, float distance) {
    const float limit =
        cullingDistance > 0 ? cullingDistance : static_cast<float>(FindFor(assetMask, setting.cullingDistances, {}).distance);
    // The effect's own distance wins over the settings. At exactly the limit it still shows, and
    // without a positive limit the criterion is withdrawn.
    return limit > 0 ? Judge(Distance, [&](const RenderCullingItem&) { return distance <= limit; }) : Withdraw(Distance);
}

int SRPEffect::UpdatePartilceAvageSize(const EffectSetting& setting, float distance) {
    float sum = 0, count = 0;
    for (const RenderCullingItem& item : cullingRendererList)
        if (item.size < static_cast<float>(setting.avageSizeCalceSizeLimit)) sum += item.size, ++count;
    // The first check also keeps the division below from a count of zero.
    if (sum <= 0 || static_cast<int>(cullingRendererList.size()) <= setting.avageSizeCountLimit) return Withdraw(AvageParticleSize);
    const auto [near, far] = setting.avageSizeCullingDitance;
    // The limit grows from nothing at `near` to the average size at `far`. With sizes 1, 2 and 6,
    // near 10 and far 30, the average is 3; at distance 20 the limit is 1.5 and only the 1 goes,
    // from 30 on the 2 goes too.
    const float limit = sum / count * (distance < far ? Maths::InverseLerp(near, far, distance) : 1);
    return Judge(AvageParticleSize, [&, near = near](const RenderCullingItem& item) { return distance < near || item.size > limit; });
}

int SRPEffect::UpdateQualityLod(const EffectSetting& setting, float distance, int level) {
    const auto applies = [&](const QualityLodItem& item) {
        return item.assetMask & assetMask && distance > item.distance && static_cast<int>(item.QualityLevel) > level;
    };
    // The first match wins, so farther steps must come first: with 60 to level 3 before 30 to
    // level 2, distance 70 gives 3, while the reverse order gives 2.
    const auto found = std::ranges::find_if(setting.qualityLods, applies);
    level = (found == setting.qualityLods.end() ? level : static_cast<int>(found->QualityLevel)) - qualityLevelBias;
    return std::exchange(qualityLodLevel, level) == level ? 1 : 1 + JudgeQuality(QualityLod, level);
}

int SRPEffect::UpdateRendererOrder(int start) {
    if (std::exchange(isRenderOrdered, true)) return 0;
    int count = 0;
    for (const RenderCullingItem& item : cullingRendererList)
        if (item.renderer) item.renderer->sortingOrder += start, ++count;
    return count;
}

} // namespace SrpEngine::Modules
