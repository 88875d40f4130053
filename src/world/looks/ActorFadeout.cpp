/*
 * Fades the listed renderers by writing an alpha into their property blocks. `Begin` puts the
 * fading materials on, `OnFrame` derives the alpha from the time left, and `End` restores full
 * alpha and calls back.
 */
#include "world/looks/ActorFadeout.h"

#include "engine/graphics/Material.h"
#include "engine/platform/Time.h"

namespace Client {

void ActorFadeout::RenderItem::Describe(TypeBuilder<RenderItem>& type) {
    type.Field("renderer", &RenderItem::renderer).Field("materal", &RenderItem::materal);
}
ENGINE_DESCRIBE(ActorFadeout) { type.Field("renderList", &ActorFadeout::renderList); }

void ActorFadeout::RenderItem::SetColor(const Color& color) {
    if (!renderer) return;
    propertyBlock.SetColor("_MainColor", color);
    renderer->SetPropertyBlock(&propertyBlock);
}

void ActorFadeout::SetAlpha(float alpha) {
    for (RenderItem& item : renderList) item.SetColor({1, 1, 1, alpha});
}

void ActorFadeout::Begin(Fade& fade, Fade& other, float time, const Sys::Action<>& callback) {
    if (other.isOn) End(other);
    fade = {time, time, true, callback};
    // Hides the figure at once, without waiting for the first `OnFrame`.
    if (&fade == &fadein) SetAlpha(0);
    for (const RenderItem& item : renderList)
        if (item.renderer) item.renderer->SetSharedMaterial(item.materal.Get());
}

void ActorFadeout::End(Fade& fade) {
    // The fade is cleared before the call, so the callback may start another. Alpha returns to 1
    // after a fade-out too.
    const Sys::Action<> callback = std::exchange(fade, {}).callback;
    SetAlpha(1);
    if (callback) callback();
}

void ActorFadeout::OnFrame() {
    Fade& fade = fadeout.isOn ? fadeout : fadein;
    if (!fade.isOn) return;
    // With 0.5 of 2 seconds left, a fade-out shows 0.25 and a fade-in 0.75.
    const float rest = fade.total > 0 ? Maths::Clamp01(fade.left / fade.total) : 0;
    SetAlpha(fadeout.isOn ? rest : 1 - rest);
    if ((fade.left -= Time::GetDeltaTime()) <= 0) End(fade);
}

} // namespace Client
