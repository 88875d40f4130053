#pragma once

#include "engine/graphics/Material.h"
#include "engine/scene/AfterCopy.h"
#include "engine/scene/ScriptBehaviour.h"
#include "render/looks/KestromRenderer.h"

namespace Client {

// Lets all meshes below it flash white along their edges.
class ActorBlinker final : public ScriptBehaviour {
    ENGINE_TYPE(ActorBlinker, ScriptBehaviour)

public:
    void Blink(float fadeInTime, float fadeHoldTime, float fadeOutTime); // seconds; restarts a running flash
    float GetFadeIn() const { return fadeIn; }                           // these three are for whoever calls `Blink`
    float GetFadeHold() const { return fadeHold; }
    float GetFadeOut() const { return fadeOut; }

private:
    struct Phase {
        float left = 0, total = 0;
    };

    float rimlimitfloat = 0.4f; // what the flash adds to, where materials are copied
    float fadeIn = 0.01f, fadeHold = 0.05f, fadeOut = 0.25f;
    Phase blinkFadeIn, blinkFadeHold, blinkFadeOut;
    bool isBlinking = false;
    std::vector<WeakRef<Material>> copies;                    // of the renderers' materials, until somebody ends them,
    std::vector<WeakRef<Kestrom::KestromRenderer>> renderers; // and companions that know the flash

    void TakeOver(const ActorBlinker& source, const Copies&);
    void GatherRenderers();
    template <class F> void EachMaterial(F&& visit);
    void SetIntensity(float intensity);
    void End();

    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override { End(); }
};

} // namespace Client
