/*
 * Asks the event dispatcher for an effect after a delay and takes in the instance that comes back.
 * Enabling schedules the request, disabling withdraws it, and OnLoadComplete stores the result,
 * sets its layer and passes on the quality bias. The counter `requests` ties a waiting request to
 * the latest state, so that an outdated one does nothing when its time comes.
 */
#include "world/attachments/SceneObjectAttach.h"

#include "core/Scheduler.h"
#include "core/host/scripts/ActiveMonitor.h"
#include "core/host/scripts/EventDispatcher.h"

namespace Game {

using Client::EventDispatcher;

ENGINE_DESCRIBE(SceneObjectAttach) {
    type.Field("delayTime", &SceneObjectAttach::delayTime)
        .Field("attachLayer", &SceneObjectAttach::attachLayer)
        .Field("autoSyncLayer", &SceneObjectAttach::autoSyncLayer)
        .Field("asset", &SceneObjectAttach::asset);
    AfterCopy<SceneObjectAttach, &SceneObjectAttach::TakeOver>();
}

// The scripts know nothing of the copied effect, and will be asked for one.
void SceneObjectAttach::TakeOver(const SceneObjectAttach& source, const Copies& copies) {
    isDisableEffect = source.isDisableEffect;
    effectQualityBias = source.effectQualityBias;
    DestroyNow(copies.Of(source.effect));
}

void SceneObjectAttach::AskForEffect() {
    if (isDisableEffect) return;
    // The object may be gone, or disabled and enabled again, before the delay ends. After
    // enabling, disabling and enabling, the first request holds 1 while `requests` is 3, so just
    // the second goes out.
    const auto ask = [self = WeakRef<SceneObjectAttach>(this), request = ++requests] {
        if (!self || self->requests != request || !self->IsActiveAndEnabled()) return;
        if (auto* dispatcher = EventDispatcher::Instance()) dispatcher->OnSceneObjAttachEnable(*self);
    };
    Kestrom::Scheduler::Delay(ask, delayTime);
}

void SceneObjectAttach::GiveUp() {
    // Outdates a request that is still waiting for its delay.
    ++requests;
    if (auto* dispatcher = EventDispatcher::Instance()) dispatcher->OnSceneObjAttachDisable(*this);
}

void SceneObjectAttach::OnEnable() {
    Client::ActiveMonitor::Record(*sceneObject, true, "SceneObjectAttach");
    AskForEffect();
}

void SceneObjectAttach::OnDisable() {
    Client::ActiveMonitor::Record(*sceneObject, false, "SceneObjectAttach");
    GiveUp();
    loaded = false;
}

void SceneObjectAttach::OnDestroy() {
    if (auto* dispatcher = EventDispatcher::Instance()) dispatcher->OnSceneObjAttachDestroyed(*this);
}

void SceneObjectAttach::SetIsDisableEffect(bool disable) {
    isDisableEffect = disable;
    if (disable)
        GiveUp();
    else
        AskForEffect();
}

void SceneObjectAttach::OnLoadComplete(SceneObject* instance) {
    effect = instance;
    if (autoSyncLayer && attachLayer < 0) attachLayer = sceneObject->layer;
    srpEffect = instance ? instance->GetComponent<SrpEngine::Modules::SRPEffect>() : nullptr;
    loaded = true;
    if (attachLayer >= 0)
        for (const Renderer* renderer : GetComponentsInChildren<Renderer>(true)) renderer->sceneObject->layer = attachLayer;
    // The layer is used up here, so the next effect keeps its own unless SetAttachLayer or
    // `autoSyncLayer` gives one.
    attachLayer = -1;
    SetEffectQualityBias(effectQualityBias);
}

void SceneObjectAttach::SetEffectQualityBias(int bias) {
    // Kept even without an effect, as OnLoadComplete applies it to the next one.
    effectQualityBias = bias;
    if (srpEffect) srpEffect->SetQualityLevelBias(bias);
}

} // namespace Game
