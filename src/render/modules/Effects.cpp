/*
 * Keeps the registered effects, passes their enabling, disabling and removal on to listeners,
 * hands out sorting orders by prefab name and updates the effects in `Work`. The order there
 * counts: changed settings first, then a camera jump, then the walk within the budget, and last
 * `Choose` for all effects, also those the walk didn't reach.
 */
#include "render/modules/Effects.h"

#include "engine/platform/Debug.h"
#include "render/pipeline/VukRenderPipelineAsset.h"
#include "render/pipeline/cameras/Cameras.h"
#include "render/pipeline/passes/ShaderConstants.h"

#include <limits>

namespace SrpEngine::Modules {

ENGINE_DESCRIBE(Effects) {}

void Effects::Dispose() {
    MainCameraModule::Dispose();
    offsetOrderDic.clear();
    curOrderOffset = 0;
}

void Effects::AddEffect(SRPEffect& effect) {
    if (effect.slot < 0) effect.slot = effects.Add(&effect);
}

static void Notify(Listeners<Effects::EffectLiveDelegate>& listeners, SRPEffect& effect) {
    listeners.ForEach([&](const Effects::EffectLiveDelegate& listener) { listener(effect); });
}

void Effects::RemoveEffect(SRPEffect& effect) {
    // The slot is reset before the listeners are called, so they see the effect as already
    // unregistered.
    effects.Remove(std::exchange(effect.slot, -1));
    Notify(effectDestroyEvent, effect);
}

void Effects::OnEffectEnable(SRPEffect& effect) {
    // `OnEffectDisable` subtracts the same masked value, so the sum stays right only if
    // `assetMask` doesn't change in between.
    softParticleEffect += effect.assetMask & AssetMaskFlag::SoftParticle;
    Notify(effectEnableEvent, effect);
}

void Effects::OnEffectDisable(SRPEffect& effect) {
    softParticleEffect -= effect.assetMask & AssetMaskFlag::SoftParticle;
    Notify(effectDisableEvent, effect);
}

void Effects::SetForceRendereringOff(bool forceRendereringOff, AssetMaskFlag mask) {
    effects.ForAll([&](int index) {
        if (effects[index]->assetMask & mask) effects[index]->SetForceRendereringOff(forceRendereringOff);
    });
}

void Effects::TryUpateRendererOrder(SRPEffect& effect) {
    const VukRenderPipelineAsset* asset = SRPEngine::GetPipelineAsset();
    if (!asset || !asset->GetModulesSetting().effect.useOrder) return;
    if (effect.prefabName.empty()) Debug::LogWarning("特效的prefabName 是空 请检查一下" + effect.GetName());
    const std::string& key = effect.prefabName.empty() ? effect.GetName() : effect.prefabName;
    // The first effect with a key stores the current offset as its start, and later ones reuse it.
    // If the first starts at 10 and its call returns 3, the next new key starts at 13, unless the
    // range ends there.
    curOrderOffset += effect.UpdateRendererOrder(offsetOrderDic.try_emplace(key, curOrderOffset).first->second);
    if (curOrderOffset >= SortingOrderRange::EffectSortingOrderRange.last)
        curOrderOffset = SortingOrderRange::EffectSortingOrderRange.first;
}

void Effects::Work(PipelineContext& pipelineContext) {
    EffectSetting& setting = pipelineContext.modulesSetting->effect;
    if (std::exchange(setting.isDirty, false)) {
        effects.BeginAnew();
        effects.ForAll([&](int index) { effects[index]->TakeSettings(setting); });
    }
    const int level = static_cast<int>(pipelineContext.quality->GetLevel());
    const Vector3 eye = Cameras::GetCameraCullingPosition();
    const bool hasJumped = Cameras::HasMainCameraJumped();
    if (hasJumped) {
        effects.BeginAnew();
        effects.ForAll([&](int index) { effects[index]->ForgetView(); });
    }
    // After a jump the budget is lifted, so that the effects, which have just forgotten their
    // view, are updated in this call and not over several frames.
    effects.Walk(hasJumped ? std::numeric_limits<int>::max() : setting.budgetPerFrame,
                 [&](int index) { return effects[index]->Update(setting, level, eye); });
    effects.ForAll([&](int index) { effects[index]->Choose(pipelineContext.choices); });
}

} // namespace SrpEngine::Modules
