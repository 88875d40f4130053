/*
 * Plays a flash of rim light that fades in, holds and fades out. `Blink` sets the three countdowns
 * and `GatherRenderers` collects the targets: companions, which take values through property
 * blocks, and cloned materials of other renderers. `OnFrame` turns the time left into an intensity
 * for both, and `End` takes the keywords back and empties the lists.
 */
#include "world/looks/ActorBlinker.h"

#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/renderers/SkinnedMeshRenderer.h"
#include "engine/platform/Time.h"
#include "render/looks/MaterialMgr.h"

namespace Client {

using Kestrom::KestromRenderer;
using Kestrom::ShaderKeywords;

ENGINE_DESCRIBE(ActorBlinker) {
    type.Field("rimlimitfloat", &ActorBlinker::rimlimitfloat)
        .Field("fadeIn", &ActorBlinker::fadeIn)
        .Field("fadeHold", &ActorBlinker::fadeHold)
        .Field("fadeOut", &ActorBlinker::fadeOut);
    AfterCopy<ActorBlinker, &ActorBlinker::TakeOver>();
}

// The lists are not taken over, as they point to the source's renderers; `OnEnable` gathers the
// copy's own.
void ActorBlinker::TakeOver(const ActorBlinker& source, const Copies&) {
    isBlinking = source.isBlinking;
    blinkFadeIn = source.blinkFadeIn, blinkFadeHold = source.blinkFadeHold, blinkFadeOut = source.blinkFadeOut;
}

// Only a copy that was made during a flash wakes in the middle of it.
void ActorBlinker::OnEnable() {
    if (isBlinking) GatherRenderers();
}

void ActorBlinker::Blink(float fadeInTime, float fadeHoldTime, float fadeOutTime) {
    // Ending the old flash first empties the lists, so that nothing is gathered twice.
    End();
    isBlinking = true;
    blinkFadeIn = {fadeInTime, fadeInTime};
    blinkFadeHold = {fadeHoldTime, fadeHoldTime};
    blinkFadeOut = {fadeOutTime, fadeOutTime};
    GatherRenderers();
    EachMaterial([&](Material& material) {
        material.EnableKeyword("ENABLE_RIM");
        material.SetFloat("_RimIntensity", rimlimitfloat);
        material.SetFloat("_RimFresnel", 2);
    });
}

void ActorBlinker::GatherRenderers() {
    for (KestromRenderer* companion : GetComponentsInChildren<KestromRenderer>()) {
        companion->SetKeyword(ShaderKeywords::Rim);
        renderers.push_back(companion);
    }
    for (Renderer* renderer : GetComponentsInChildren<Renderer>()) {
        const KestromRenderer* companion = renderer->GetComponent<KestromRenderer>();
        if (companion && !companion->materials.empty()) continue; // it would throw the copies out
        if (!Cast<MeshRenderer>(renderer) && !Cast<SkinnedMeshRenderer>(renderer)) continue;
        if (Material* material = MaterialMgr::Instance().GetClonedMaterial(renderer)) copies.push_back(material);
    }
}

template <class F> void ActorBlinker::EachMaterial(F&& visit) {
    for (const auto& material : copies)
        if (material) visit(*material);
}

void ActorBlinker::SetIntensity(float intensity) {
    // Copies keep `rimlimitfloat` as a base: at a strength of 3.5 and the default 0.4 they get
    // 3.9, while companions get 3.5.
    EachMaterial([&](Material& material) { material.SetFloat("_RimIntensity", intensity + rimlimitfloat); });
    for (const auto& renderer : renderers)
        if (renderer) renderer->GetPropertyBlock().SetFloat("_RimIntensity", intensity);
}

void ActorBlinker::OnFrame() {
    constexpr float strongest = 3.5f;
    if (!isBlinking) return;
    const float step = Time::GetDeltaTime();
    // One phase runs per frame, and its value is written before the time is taken off. A fade-in
    // of 0.2 with 0.15 left gives 0.25 * 3.5 = 0.875. Checking `left` first also keeps a `total`
    // of 0 out of the division.
    if (blinkFadeIn.left > 0) {
        SetIntensity((1 - blinkFadeIn.left / blinkFadeIn.total) * strongest);
        blinkFadeIn.left -= step;
    } else if (blinkFadeHold.left > 0) {
        blinkFadeHold.left -= step;
    } else {
        if (blinkFadeOut.left > 0) SetIntensity(blinkFadeOut.left / blinkFadeOut.total * strongest);
        if (!((blinkFadeOut.left -= step) > 0)) End(); // also if it is no number
    }
}

void ActorBlinker::End() {
    // Without a running flash this does nothing, so `Blink` and `OnDisable` may call it at any
    // time.
    if (!std::exchange(isBlinking, false)) return;
    EachMaterial([](Material& material) { material.DisableKeyword("ENABLE_RIM"); });
    for (const auto& renderer : renderers)
        if (renderer) renderer->UnsetKeyword(ShaderKeywords::Rim);
    copies.clear();
    renderers.clear();
}

} // namespace Client
